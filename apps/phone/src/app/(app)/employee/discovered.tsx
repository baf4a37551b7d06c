export { NewJobScreen as default } from "../../../features/newJob/NewJobScreen";
