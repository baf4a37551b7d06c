/** The admin API's log on standard output: JSON lines in production, plain text otherwise. */
import { type Logger, pino } from "pino";
import { jsonLines } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";

type Level = "debug" | "info" | "warn" | "error";

export const isProd = (): boolean => settings().NODE_ENV === "production";

let jsonLog: Logger | undefined;

function write(level: Level, message: string, stack?: string): void {
  if (!isProd()) {
    console.log(`${new Date().toISOString()} ${level}: ${stack ?? message}`);
    return;
  }
  jsonLog ??= pino(
    {
      base: null,
      messageKey: "message",
      timestamp: () => `,"timestamp":"${new Date().toISOString()}"`,
      formatters: { level: (label) => ({ level: label }) },
    },
    jsonLines,
  );
  jsonLog[level]({ stack }, message);
}

/** Begin each message with the module's tag, such as "[audit]". */
export const logger = {
  debug: (message: string) => write("debug", message),
  info: (message: string) => write("info", message),
  warn: (message: string) => write("warn", message),
  error: (message: string, stack?: string) => write("error", message, stack),
};
