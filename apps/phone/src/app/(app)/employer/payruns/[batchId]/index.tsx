export { PayRunScreen as default } from "../../../../../features/payRuns/PayRunScreen";
