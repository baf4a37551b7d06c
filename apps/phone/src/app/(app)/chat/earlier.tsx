export { EarlierConversations as default } from "../../../features/chat/EarlierConversations";
