export { ResetPasswordScreen as default } from "../../../features/signIn/ResetPasswordScreen";
