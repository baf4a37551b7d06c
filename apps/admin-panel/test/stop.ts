/** A stop of the tour. A feature lists its own in `<feature>.tour.ts`, as `export const stops: Stop[]`. */
import type { PagePath } from "../src/app/routes.ts";
import type { OpenOptions, Panel } from "./panel.ts";
import type { Tab } from "./tab.ts";

export interface Stop extends Pick<OpenOptions, "as" | "allow"> {
  /** Unique in its file. The screenshot is `<file>-<name>.<theme>.png`. */
  name: string;
  route: PagePath;
  /** Creates data, and returns the route's parameters. It runs once, even if several stops share it. */
  prepare?: (panel: Panel) => Promise<Record<string, string> | void>;
  /** Brings the page to the state to look at. It runs once for each theme. */
  act?: (tab: Tab, panel: Panel) => Promise<unknown>;
}
