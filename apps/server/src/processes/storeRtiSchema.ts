/** Entry of `scripts/store-rti-schema`: stores HMRC's release of a schema, and exits. */
import { readFile } from "node:fs/promises";
import { upsertSchema } from "../hmrc/govtalk/schemaReleases.ts";
import { closeDatabase, connectDatabase, prepareCollections } from "../platform/database.ts";
import { loadSettings } from "../platform/settings.ts";
import { runProcess } from "./runProcess.ts";

await runProcess(async () => {
  const [kind, xsdFile, xsltFile, rim] = process.argv.slice(2);
  if ((kind !== "FPS" && kind !== "EPS") || !xsdFile || !xsltFile) {
    throw new Error("usage: store-rti-schema FPS|EPS SCHEMA.xsd RULES.xslt [RELEASE]");
  }
  const [xsd, xslt] = await Promise.all([readFile(xsdFile, "utf8"), readFile(xsltFile, "utf8")]);
  const { MONGODB_URI } = loadSettings(process.env, ["MONGODB_URI"]);
  await connectDatabase(MONGODB_URI);
  await prepareCollections();
  const stored = await upsertSchema(kind, { xsd, xslt, rim });
  await closeDatabase();
  console.log(`${kind} ${stored.taxYear}: ${stored.rim} is stored and counts from now on.`);
  return () => Promise.resolve();
});
