export { UnknownLink as default } from "../features/boot/UnknownLink";
