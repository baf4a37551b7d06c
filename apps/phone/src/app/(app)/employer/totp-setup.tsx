export { TotpSetupScreen as default } from "../../../features/authenticator/TotpSetupScreen";
