/** Gives the local database a few news items, a poll and announcements. */
import { closeDatabase, connectDatabase } from "@quorvex/server/platform/database/connection";
import { loadSettings } from "@quorvex/server/platform/settings";
import { addPlatformContent } from "@quorvex/server/test/platformContent";

await connectDatabase(loadSettings(process.env, ["MONGODB_URI"]).MONGODB_URI);
await addPlatformContent();
await closeDatabase();
