export { TransferScreen as default } from "../../../../features/transfers/TransferScreen";
