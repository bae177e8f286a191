import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property LoanSimulatorViewModel viewModel

    color: Style.paper
    isInitialized: true

    FormLook { id: look; theme: root.viewModel.theme }
    SimulatorPanel {
        colors: look
        cornerRadius: root.cornerRadius
        title: root.viewModel.name
        icon: "payments"
        chart: root.viewModel.series
        isStill: root.viewModel.isStill

        SimulatorSlider {
            colors: look
            label: Res.Get("LoanSimulator.LoanAmount")
            text: root.viewModel.creditText
            value: root.viewModel.credit
            maximum: root.viewModel.creditMaxValue
            step: root.viewModel.creditTickFrequency
            onMoved: value => root.viewModel.credit = value
            onSettled: root.viewModel.computePaymentSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("LoanSimulator.Duration")
            text: root.viewModel.durationText
            value: root.viewModel.duration
            minimum: root.viewModel.durationMinValue
            maximum: root.viewModel.durationMaxValue
            step: root.viewModel.durationTickFrequency
            onMoved: value => root.viewModel.duration = value
            onSettled: root.viewModel.computePaymentSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("LoanSimulator.Rate")
            text: root.viewModel.rateText
            value: root.viewModel.rate
            maximum: root.viewModel.rateMaxValue
            step: 5 // 0.05 %
            onMoved: value => root.viewModel.rate = value
            onSettled: root.viewModel.computePaymentSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("LoanSimulator.InsuranceRate")
            text: root.viewModel.insuranceRateText
            value: root.viewModel.insuranceRate
            maximum: root.viewModel.insuranceRateMaxValue
            step: 1 // 0.01 %
            onMoved: value => root.viewModel.insuranceRate = value
            onSettled: root.viewModel.computePaymentSeries()
        }
        SimulatorSlider {
            colors: look
            visible: root.viewModel.hasAdditionalCostsRate
            label: root.viewModel.additionalCostsRateLabel
            text: root.viewModel.additionalCostsRateText
            value: root.viewModel.additionalCostsRate
            minimum: root.viewModel.additionalCostsRateMinValue
            maximum: root.viewModel.additionalCostsRateMaxValue
            step: root.viewModel.additionalCostsRateTickFrequency
            onMoved: value => root.viewModel.additionalCostsRate = value
            onSettled: root.viewModel.computePaymentSeries()
        }
        Toggle {
            x: -12 // its own margin
            visible: root.viewModel.showInFineOption
            acceptsPen: false
            overPaper: true
            text: Res.Get("LoanSimulator.InFine")
            checked: root.viewModel.inFine
            onToggled: checked => root.viewModel.inFine = checked
        }

        results: [
            Row {
                width: parent.width
                SimulatorResult { width: parent.width / 2; colors: look; label: Res.Get("LoanSimulator.MonthlyPayments"); text: root.viewModel.monthlyPaymentText }
                SimulatorResult { width: parent.width / 2 - 2 * Style.touch; colors: look; label: Res.Get("LoanSimulator.CreditCost"); text: root.viewModel.totalCostText }
            },
            SimulatorSlider {
                colors: look
                label: Res.Get("LoanSimulator.ChoosePayment")
                value: root.viewModel.monthlyPayment
                maximum: root.viewModel.monthlyPaymentMax
                step: root.viewModel.monthlyPaymentTickFrequency
                onMoved: value => root.viewModel.monthlyPayment = value
                onSettled: root.viewModel.computePaymentSeries()
            }
        ]
    }
}
