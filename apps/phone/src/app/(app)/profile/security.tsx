export { SecurityScreen as default } from "../../../features/security/SecurityScreen";
