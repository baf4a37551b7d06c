/** What the tests of announcements, news, polls and the Live page share. */
import { inDatabase } from "@quorvex/server/test/inDatabase";
import { addPlatformContent } from "@quorvex/server/test/platformContent";
import type { Panel } from "./panel.ts";

/** The content that `./dev start` adds. */
export const addDemoContent = ({ system }: Panel) => inDatabase(system, addPlatformContent);
