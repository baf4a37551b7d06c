export { ChangeEmailScreen as default } from "../../../features/profile/ChangeEmailScreen";
