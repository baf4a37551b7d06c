/** Entry of `scripts/store-rti-schema`: stores HMRC's release of a schema, and exits. */
import { readFile } from "node:fs/promises";
import { missingRelease, upsertSchema } from "../hmrc/govtalk/schemaReleases.ts";
import {
  closeDatabase,
  connectDatabase,
  prepareCollections,
} from "../platform/database/connection.ts";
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
  const { alignedYear, taxYear, ...stored } = await upsertSchema(kind, { xsd, xslt, rim });
  const missing = await missingRelease(taxYear);
  await closeDatabase();
  console.log(`${kind} ${taxYear}: ${stored.rim} is stored and counts from now on.`);
  if (alignedYear) {
    const { rtiNamespaceVersion } = alignedYear.after;
    console.log(`The settings of ${taxYear} now name its schema version ${rtiNamespaceVersion}.`);
  }
  if (missing) {
    console.log(
      `${missing} ${taxYear}: still missing. In live mode no ${missing} of ${taxYear} can be sent until its release is stored too.`,
    );
  }
  return () => Promise.resolve();
});
