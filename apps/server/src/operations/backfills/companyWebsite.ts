/** `p46-company-website-default`: clears the product's own address, which an earlier default gave companies. */
import { settings } from "../../platform/settings.ts";
import { connect, printError, printMode, requireDatabaseUri, type Script } from "../script.ts";

/**
 * Looks up the companies first and prints their number and ids, then writes only with `--apply`.
 * When none match, it ends before the list and the update.
 */
export const clearWebsitePlaceholder: Script = {
  async run(args) {
    const apply = args.includes("--apply");
    const db = await connect(requireDatabaseUri());
    printMode(apply, db);
    const companies = db.collection("companies");
    const filter = { companyWebsites: settings().COMPANY_WEBSITE_PLACEHOLDER };
    const found = await companies.find(filter, { projection: { _id: 1 } }).toArray();
    console.log(`companies with the placeholder website: ${found.length}`);
    if (found.length === 0) return 0;
    // These ids are the operator's undo list.
    console.log(`ids: ${found.map(({ _id }) => _id.toHexString()).join(",")}`);
    if (apply) {
      // The database evaluates the filter again here, so a company whose website was edited since
      // the search keeps its new value, and `cleared` can differ from the number found.
      const { modifiedCount } = await companies.updateMany(filter, {
        $set: { companyWebsites: "" },
      });
      console.log(`cleared: ${modifiedCount}`);
    }
    return 0;
  },
  onError: printError("Script error:", 2),
};
