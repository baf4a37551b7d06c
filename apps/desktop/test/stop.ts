/** A stop of the tour. A feature lists its own in `<feature>.tour.ts`, as `export const stops: Stop[]`. */
import type { PagePath } from "../src/app/routes.ts";
import type { Language } from "../src/shared/i18n/dictionary.ts";
import type { Desktop, OpenOptions } from "./desktop.ts";
import type { ClientWindow } from "./window.ts";

export interface Stop extends Pick<OpenOptions, "as" | "today" | "storage" | "allow"> {
  /** Unique in its file. The screenshot is `<file>-<name>.<theme>.png`. */
  name: string;
  /** `:companyId` and `:employeeId` are the demonstration's, unless `prepare` returns others. */
  route: PagePath;
  /** Such as "?tab=chat". */
  query?: string;
  /**
   * Creates data through the API. It runs once, even if several stops share the function. All stops
   * share one system, so add records of your own and leave the demonstration's as they are.
   */
  prepare?: (desktop: Desktop) => Promise<Prepared | void>;
  /** The first choice in the open dialog only decides what it shows, so it closes without a question after that. */
  hasFilterFirst?: boolean;
  /** Brings the page to the state to look at. It runs in each language: use `texts[language]`. */
  act?: (app: ClientWindow, language: Language, desktop: Desktop) => Promise<unknown>;
}

export interface Prepared extends Pick<OpenOptions, "as"> {
  params?: Record<string, string>;
}
