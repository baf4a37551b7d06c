export { PaymentsScreen as default } from "../../../../features/hmrcPayments/PaymentsScreen";
