export { AppearanceScreen as default } from "../../../features/appearance/AppearanceScreen";
