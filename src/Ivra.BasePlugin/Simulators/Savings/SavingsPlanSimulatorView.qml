pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property SavingsPlanSimulatorViewModel viewModel

    color: Style.paper
    isInitialized: true

    FormLook { id: look; theme: root.viewModel.theme }
    SimulatorPanel {
        colors: look
        cornerRadius: root.cornerRadius
        title: root.viewModel.name
        icon: "savings"
        chart: root.viewModel.series
        isStill: root.viewModel.isStill

        SimulatorSlider {
            colors: look
            label: Res.Get("SavingsSimulator.StartingDeposit")
            text: root.viewModel.startingDepositText
            value: root.viewModel.startingDeposit
            minimum: root.viewModel.startingDepositMinValue
            maximum: root.viewModel.startingDepositMaxValue
            step: root.viewModel.startingDepositTickFrequency
            onMoved: value => root.viewModel.startingDeposit = value
            onSettled: root.viewModel.computeSavingsSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("SavingsSimulator.RegularDeposit")
            text: root.viewModel.regularDepositText
            value: root.viewModel.regularDeposit
            minimum: root.viewModel.regularDepositMinValue
            maximum: root.viewModel.regularDepositMaxValue
            step: root.viewModel.regularDepositTickFrequency
            onMoved: value => root.viewModel.regularDeposit = value
            onSettled: root.viewModel.computeSavingsSeries()
        }
        Column {
            width: parent.width
            Label { text: Res.Get("SavingsSimulator.DepositFrequency"); font: Style.label; color: look.softText }
            Row {
                x: -12 // the buttons' own margin
                Repeater {
                    model: ["Month", "Quarter", "Year"]
                    RadioButton {
                        required property string modelData
                        required property int index
                        acceptsPen: false
                        overPaper: true
                        accent: look.accent
                        text: Res.Get("SavingsSimulator.DepositFrequencyType." + modelData)
                        checked: root.viewModel.depositFrequency === index
                        onClicked: root.viewModel.depositFrequency = index
                    }
                }
            }
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("SavingsSimulator.InterestRate")
            text: root.viewModel.interestRateText
            value: root.viewModel.interestRate
            minimum: root.viewModel.interestRateMinValue
            maximum: root.viewModel.interestRateMaxValue
            step: 5 // 0.05 %
            onMoved: value => root.viewModel.interestRate = value
            onSettled: root.viewModel.computeSavingsSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("SavingsSimulator.SavingsTerm")
            text: root.viewModel.savingsTermText
            value: root.viewModel.savingsTerm
            minimum: root.viewModel.savingsTermMinValue
            maximum: root.viewModel.savingsTermMaxValue
            step: root.viewModel.savingsTermTickFrequency
            onMoved: value => root.viewModel.savingsTerm = value
            onSettled: root.viewModel.computeSavingsSeries()
        }

        results: SimulatorResult {
            width: parent.width
            colors: look
            label: Res.Get("SavingsSimulator.FinalBalance")
            text: root.viewModel.finalBalanceText
        }
    }
}
