export { Splash as default } from "../features/boot/Splash";
