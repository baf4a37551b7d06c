/*
 * Gives the web build the same function, which here blocks nothing.
 */
import type * as Native from "./screenCapture";

const nothingToUndo = (): void => {};

export const blockScreenCapture: typeof Native.blockScreenCapture = () => nothingToUndo;
