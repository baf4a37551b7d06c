export { PayRunsScreen as default } from "../../../../features/payRuns/PayRunsScreen";
