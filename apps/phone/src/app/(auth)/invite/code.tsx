export { InviteCodeScreen as default } from "../../../features/invitations/InviteCodeScreen";
