export { ChangePasswordScreen as default } from "../../../features/security/ChangePasswordScreen";
