export { ConversationScreen as default } from "../../../features/chat/ConversationScreen";
