import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property LoanSimulatorViewModel viewModel

    color: Style.paper
    isInitialized: panel.hasAppeared

    FormLook { id: look; theme: root.viewModel.theme }
    SimulatorPanel {
        id: panel
        viewModel: root.viewModel
        colors: look
        cornerRadius: root.cornerRadius
        icon: "payments"

        SimulatorSlider {
            colors: look
            label: Res.Get("LoanSimulator.LoanAmount")
            input: root.viewModel.credit
            onMoved: value => root.viewModel.SetCredit(value)
            onSettled: root.viewModel.computePaymentSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("LoanSimulator.Duration")
            input: root.viewModel.duration
            onMoved: value => root.viewModel.SetDuration(value)
            onSettled: root.viewModel.computePaymentSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("LoanSimulator.Rate")
            input: root.viewModel.rate
            onMoved: value => root.viewModel.SetRate(value)
            onSettled: root.viewModel.computePaymentSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("LoanSimulator.InsuranceRate")
            input: root.viewModel.insuranceRate
            onMoved: value => root.viewModel.SetInsuranceRate(value)
            onSettled: root.viewModel.computePaymentSeries()
        }
        SimulatorSlider {
            colors: look
            visible: root.viewModel.hasAdditionalCostsRate
            label: root.viewModel.additionalCostsRateLabel
            input: root.viewModel.additionalCostsRate
            onMoved: value => root.viewModel.SetAdditionalCostsRate(value)
            onSettled: root.viewModel.computePaymentSeries()
        }
        Toggle {
            x: -markInset
            visible: root.viewModel.showInFineOption
            acceptsPen: false
            overPaper: true
            accent: look.accent
            text: Res.Get("LoanSimulator.InFine")
            checked: root.viewModel.inFine
            onToggled: checked => root.viewModel.SetInFine(checked)
        }

        results: [
            Row { // clear of the board's buttons, which cover more of a small item
                width: parent.width
                spacing: Style.gapS
                SimulatorResult { width: parent.width * 0.27; colors: look; label: Res.Get("LoanSimulator.MonthlyPayments"); text: root.viewModel.monthlyPayment.text }
                SimulatorResult { width: parent.width * 0.27; colors: look; label: Res.Get("LoanSimulator.CreditCost"); text: root.viewModel.totalCost }
            },
            SimulatorSlider {
                colors: look
                label: Res.Get("LoanSimulator.ChoosePayment")
                input: root.viewModel.monthlyPayment
                showsText: false // it stands above
                onMoved: value => root.viewModel.SetMonthlyPayment(value)
                onSettled: root.viewModel.computePaymentSeries()
            }
        ]
    }
    UseWatch { onIsTouchedChanged: if (isTouched) root.viewModel.StoreTypedBudget() } // a slider moves as it is pressed
}
