/** Entry of the operators' scripts: `operation NAME [OPTIONS]`. Each file in `scripts/` passes its own name. */
import { backfillBatchLogCompany } from "../operations/backfills/batchLogCompany.ts";
import { clearWebsitePlaceholder } from "../operations/backfills/companyWebsite.ts";
import { markExistingVerified } from "../operations/backfills/emailVerified.ts";
import { backfillNinoHmac } from "../operations/backfills/ninoHmac.ts";
import { backfillPayrollIds } from "../operations/backfills/payrollIds/payrollIds.ts";
import { backfillPayrollPeriod } from "../operations/backfills/payrollPeriod.ts";
import { migrateToPerCompanyIndex } from "../operations/emailIndex/perCompany.ts";
import { migrateToSystemWideIndex } from "../operations/emailIndex/systemWide.ts";
import {
  seedFilesModule,
  seedModulesScript,
  setEnglishModuleTexts,
} from "../operations/modules.ts";
import { mobileUserScript } from "../operations/mobileUser/mobileUser.ts";
import { runScript, type Script } from "../operations/script.ts";
import { encryptSecrets } from "../operations/secrets/encryptSecrets.ts";
import {
  wipeEmployeeBenefits,
  wipePayrolls,
  wipePensionContributions,
} from "../operations/wipes.ts";

const SCRIPTS = new Map<string, Script>([
  ["backfill-batch-log-company", backfillBatchLogCompany],
  ["backfill-payroll-ids", backfillPayrollIds],
  ["backfill-payroll-period", backfillPayrollPeriod],
  ["p21-email-index", migrateToSystemWideIndex],
  ["p32-encrypt-secrets", encryptSecrets],
  ["p37-modules-english", setEnglishModuleTexts],
  ["p46-company-website-default", clearWebsitePlaceholder],
  ["p47-employee-email-index", migrateToPerCompanyIndex],
  ["p47-employee-nino-hmac", backfillNinoHmac],
  ["p47-mongo-mobile-user", mobileUserScript],
  ["p49-mark-existing-verified", markExistingVerified],
  ["seed-files-module", seedFilesModule],
  ["seed-modules", seedModulesScript],
  ["wipe-employee-benefits", wipeEmployeeBenefits],
  ["wipe-payrolls", wipePayrolls],
  ["wipe-pension-contributions", wipePensionContributions],
]);

const [name = "", ...args] = process.argv.slice(2);
const script = SCRIPTS.get(name);
if (!script) console.error(`Run one of these scripts: ${[...SCRIPTS.keys()].join(", ")}`);
process.exitCode = script ? await runScript(script, args) : 2;
