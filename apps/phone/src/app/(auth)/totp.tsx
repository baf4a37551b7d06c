export { TotpScreen as default } from "../../features/signIn/TotpScreen";
