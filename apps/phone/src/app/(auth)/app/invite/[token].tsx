export { InvitationScreen as default } from "../../../../features/invitations/InvitationScreen";
