export { PaymentMonthScreen as default } from "../../../../../features/hmrcPayments/PaymentMonthScreen";
