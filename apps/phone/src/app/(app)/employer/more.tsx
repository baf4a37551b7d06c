export { MoreScreen as default } from "../../../features/employerHome/MoreScreen";
