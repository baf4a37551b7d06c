export { DevicesScreen as default } from "../../../features/security/DevicesScreen";
