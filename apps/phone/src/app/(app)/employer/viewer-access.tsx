export { ViewerAccessScreen as default } from "../../../features/team/ViewerAccessScreen";
