export { AppearanceSetup as default } from "../features/appearance/AppearanceSetup";
