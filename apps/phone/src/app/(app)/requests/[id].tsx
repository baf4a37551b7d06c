export { RequestScreen as default } from "../../../features/requests/RequestScreen";
