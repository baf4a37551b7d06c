export { StaffChangesScreen as default } from "../../../../features/staffChanges/StaffChangesScreen";
