import { badValue, DatabaseError } from "../errors.ts";
import { asCount, asDocument, asText, onlyKnown } from "../values/fields.ts";
import { type Document, isDocument, type Value } from "../values/value.ts";
import type { Request } from "./request.ts";

/** A fault that a test injects into a command: a closed connection, an error or a delay. */
export interface Failure {
  closesConnection: boolean;
  error: DatabaseError | undefined;
  delayMs: number;
}

interface Settings extends Failure {
  commands: string[];
  /** Only commands on this collection, such as "quorvex.employees". */
  collection: string | undefined;
  remaining: number;
}

/**
 * Fault injection for tests: dropped connections, errors and delays. The `configureFailPoint` command sets
 * the fault and lists the commands it applies to.
 */
export class FailPoint {
  private settings: Settings | undefined;

  /**
   * `{configureFailPoint: "failCommand", mode: {times: 1}, data: {failCommands: ["update"], …}}`, with
   * the mode "alwaysOn" or "off" as the other choices.
   */
  configure(body: Document): void {
    if (body["configureFailPoint"] !== "failCommand") {
      throw badValue("the only fail point is failCommand");
    }
    const remaining = timesFrom(body["mode"]);
    this.settings = remaining > 0 ? settingsFrom(body["data"], remaining) : undefined;
  }

  /** The fault to inject into this command, if any. Decrements the remaining count. */
  failureFor({ command, database, body }: Request): Failure | undefined {
    const { settings } = this;
    if (!settings?.commands.includes(command)) return undefined;
    const collection = `${database}.${body[command] as string}`;
    if (settings.collection !== undefined && settings.collection !== collection) return undefined;
    settings.remaining--;
    if (settings.remaining === 0) this.settings = undefined;
    return settings;
  }
}

function timesFrom(mode: Value): number {
  if (mode === "off") return 0;
  if (mode === "alwaysOn") return Number.POSITIVE_INFINITY;
  if (!isDocument(mode)) throw badValue('mode is "off", "alwaysOn" or {times: <count>}');
  onlyKnown("mode", mode, ["times"]);
  return asCount("times", mode["times"]);
}

const DUPLICATE_KEY = 11_000;
const MISSING_DETAILS = 40_671;

/** A duplicate-key error always has details: without them, MongoDB fails the command with another error. */
function errorFrom(errorCode: Value, details: Value): DatabaseError | undefined {
  if (errorCode === undefined) return undefined;
  const code = asCount("errorCode", errorCode);
  if (code === DUPLICATE_KEY && details === undefined) {
    return new DatabaseError(MISSING_DETAILS, "Missing required extra info for error code 11000");
  }
  const message = "Failing command via 'failCommand' failpoint";
  return new DatabaseError(code, message, asDocument("errorExtraInfo", details ?? {}));
}

function settingsFrom(value: Value, remaining: number): Settings {
  const data = asDocument("data", value);
  onlyKnown("data", data, [
    "failCommands",
    "namespace",
    "closeConnection",
    "errorCode",
    "errorExtraInfo",
    "blockConnection",
    "blockTimeMS",
  ]);
  const { failCommands, namespace, errorCode, errorExtraInfo } = data;
  if (!Array.isArray(failCommands)) throw badValue("failCommands has to be an array");
  return {
    commands: failCommands.map((name) => asText("failCommands", name)),
    collection: namespace === undefined ? undefined : asText("namespace", namespace),
    remaining,
    closesConnection: data["closeConnection"] === true,
    error: errorFrom(errorCode, errorExtraInfo),
    delayMs: data["blockConnection"] === true ? asCount("blockTimeMS", data["blockTimeMS"]) : 0,
  };
}
