/** One transport for each kind of message, for the whole process: each keeps its own token. */
import { hmrcTransport } from "./hmrcTransport.ts";

export const fpsTransport = hmrcTransport("FPS");
export const epsTransport = hmrcTransport("EPS");
