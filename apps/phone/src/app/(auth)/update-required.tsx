export { UpdateRequiredScreen as default } from "../../features/boot/UpdateRequiredScreen";
