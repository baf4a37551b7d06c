export { PayRunSummaryScreen as default } from "../../../../../features/payRuns/PayRunSummaryScreen";
