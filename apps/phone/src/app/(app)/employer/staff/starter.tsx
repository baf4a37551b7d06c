export { StarterScreen as default } from "../../../../features/staffChanges/StarterScreen";
