/** Lets the demonstration's Owner start a change of payroll agent, which a new link may not. */
import { PHONE_LOGINS } from "@quorvex/demo";
import { closeDatabase, connectDatabase } from "@quorvex/server/platform/database/connection";
import { loadSettings } from "@quorvex/server/platform/settings";
import { backdateOwnerLinks } from "@quorvex/server/test/ownerLinks";

await connectDatabase(loadSettings(process.env, ["MONGODB_URI"]).MONGODB_URI);
await backdateOwnerLinks(PHONE_LOGINS.owner.email);
await closeDatabase();
