pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

ItemView {
    id: root
    required property SavingsPlanSimulatorViewModel viewModel

    color: Style.paper
    isInitialized: panel.hasAppeared

    FormLook { id: look; theme: root.viewModel.theme }
    SimulatorPanel {
        id: panel
        viewModel: root.viewModel
        colors: look
        cornerRadius: root.cornerRadius
        icon: "savings"

        SimulatorSlider {
            colors: look
            label: Res.Get("SavingsSimulator.StartingDeposit")
            input: root.viewModel.startingDeposit
            onMoved: value => root.viewModel.SetStartingDeposit(value)
            onSettled: root.viewModel.computeSavingsSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("SavingsSimulator.RegularDeposit")
            input: root.viewModel.regularDeposit
            onMoved: value => root.viewModel.SetRegularDeposit(value)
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
                        onClicked: root.viewModel.SetDepositFrequency(index)
                    }
                }
            }
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("SavingsSimulator.InterestRate")
            input: root.viewModel.interestRate
            onMoved: value => root.viewModel.SetInterestRate(value)
            onSettled: root.viewModel.computeSavingsSeries()
        }
        SimulatorSlider {
            colors: look
            label: Res.Get("SavingsSimulator.SavingsTerm")
            input: root.viewModel.savingsTerm
            onMoved: value => root.viewModel.SetSavingsTerm(value)
            onSettled: root.viewModel.computeSavingsSeries()
        }

        results: SimulatorResult {
            width: parent.width
            colors: look
            label: Res.Get("SavingsSimulator.FinalBalance")
            text: root.viewModel.finalBalance
        }
    }
}
