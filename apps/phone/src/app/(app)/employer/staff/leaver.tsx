export { LeaverScreen as default } from "../../../../features/staffChanges/LeaverScreen";
