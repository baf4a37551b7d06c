export { ChangeScreen as default } from "../../../../features/staffChanges/ChangeScreen";
