export { CreateAccountScreen as default } from "../../features/invitations/CreateAccountScreen";
