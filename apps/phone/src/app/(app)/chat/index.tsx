export { ChatResolver as default } from "../../../features/chat/ChatResolver";
