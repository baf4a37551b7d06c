export { SetupLockScreen as default } from "../features/lock/SetupLockScreen";
