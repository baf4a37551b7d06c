/**
 * The environment variables of the server processes, validated once at start. Nothing else reads the
 * environment. Each domain declares its variables in a file of its own in `settings/`.
 */
import { z } from "zod";
import { accessSettings } from "./settings/access.ts";
import { adminSettings } from "./settings/admin.ts";
import { documentsSettings } from "./settings/documents.ts";
import { hmrcSettings } from "./settings/hmrc.ts";
import { liveSettings } from "./settings/live.ts";
import { mailSettings } from "./settings/mail.ts";
import { mobileApiSettings } from "./settings/mobileApi.ts";
import { operationsSettings } from "./settings/operations.ts";
import { phoneSettings } from "./settings/phone.ts";
import { processSettings } from "./settings/process.ts";
import { supportSettings } from "./settings/support.ts";
import { TAKEOVER_TIMEOUTS, takeoverSettings } from "./settings/takeover.ts";
import { transfersSettings } from "./settings/transfers.ts";
import { workforceSettings } from "./settings/workforce.ts";

/**
 * Unknown names are dropped, so the rest of the environment never gets into the settings. If two
 * domains declared the same name, the later spread would win silently.
 */
const variables = z.object({
  ...accessSettings,
  ...adminSettings,
  ...documentsSettings,
  ...hmrcSettings,
  ...liveSettings,
  ...mailSettings,
  ...mobileApiSettings,
  ...operationsSettings,
  ...phoneSettings,
  ...processSettings,
  ...supportSettings,
  ...takeoverSettings,
  ...transfersSettings,
  ...workforceSettings,
});

const environment = variables
  .refine((env) => env.HMRC_ENV !== "live" || env.QUORVEX_TODAY === "", {
    path: ["QUORVEX_TODAY"],
    error: "today can't be moved in live mode",
  })
  .superRefine((env, context) => {
    // Each takeover timeout has a minimum that may be equalled but, outside tests, not undercut.
    // Every one that is too short adds its own issue, so a single start reports them all.
    for (const [name, minimumMs] of Object.entries(TAKEOVER_TIMEOUTS)) {
      if (env.NODE_ENV === "test" || env[name as keyof typeof TAKEOVER_TIMEOUTS] >= minimumMs)
        continue;
      context.addIssue({
        code: "custom",
        path: [name],
        message: `only tests have less than ${minimumMs}`,
      });
    }
  });

/**
 * The types after parsing: defaults filled in and numeric texts turned into numbers.
 */
export type Settings = Readonly<z.infer<typeof environment>>;
type Variable = keyof Settings;

/**
 * Set only at the end of a successful `loadSettings`; a failed load leaves the earlier value in
 * place.
 */
let current: Settings | undefined;

/** The settings of this process. */
export function settings(): Settings {
  if (!current) throw new Error("the settings are read before the process has started");
  return current;
}

/** Reads the environment; throws one line that names every variable that is missing or wrong. */
export function loadSettings(
  env: Readonly<Record<string, string | undefined>>,
  required: readonly Variable[] = [],
): Settings {
  // Looks at the raw environment, because the schemas turn an absent variable into a default such
  // as an empty text. An empty value counts as missing too.
  const missing = required.filter((name) => !env[name]);
  if (missing.length > 0) throw new Error(`missing environment variables: ${missing.join(", ")}`);
  const read = environment.safeParse(env);
  if (!read.success) {
    const wrong = read.error.issues.map((issue) => `${issue.path.join(".")}: ${issue.message}`);
    throw new Error(`wrong environment variables: ${wrong.join("; ")}`);
  }
  // Checks the zone that is in effect, since local dates and times of the whole process follow it.
  if (Intl.DateTimeFormat().resolvedOptions().timeZone !== "Europe/London") {
    throw new Error("the process must run with TZ=Europe/London");
  }
  current = Object.freeze(read.data);
  return current;
}
