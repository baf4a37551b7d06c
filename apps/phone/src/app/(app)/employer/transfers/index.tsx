export { AgentScreen as default } from "../../../../features/transfers/AgentScreen";
