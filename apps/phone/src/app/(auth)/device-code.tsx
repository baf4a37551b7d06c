export { DeviceCodeScreen as default } from "../../features/signIn/DeviceCodeScreen";
