import type { WatchedPage } from "@quorvex/test-kit/browser";
import type { Translator } from "../src/i18n/translate.ts";
import type { DemoRole, PhoneApp } from "./app.ts";

/** One screen of the tour. Each file in `stops` exports an array of them as `stops`. */
export interface Stop {
  name: string;
  /** The file under `src/app` that the stop shows, without ".tsx" or "/index". */
  route: string;
  /** Who is signed in. Nobody, if it is absent. */
  as?: DemoRole;
  /** Stays at the lock instead of entering the PIN. */
  isLocked?: boolean;
  /** The address to open. By default the route without its group. */
  path?: string | ((app: PhoneApp) => Promise<string>);
  /** The page's day, for a screen whose content depends on it. By default the real one. */
  today?: string;
  /** Changes what other stops show, such as how many messages are unread: it comes after them. */
  comesLast?: boolean;
  /** The main button is the last row of a list, so a long list hides it. */
  endsWithButton?: boolean;
  /** Goes on from there: opens a row or a sheet, fills a form. */
  act?: (context: WatchedPage & { t: Translator; app: PhoneApp }) => Promise<unknown>;
}
