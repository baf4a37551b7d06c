/*
 * Runs the shared documents-read check on the mobile API, excusing two employer routes that go
 * through a tax year's runs.
 */
import { sweepDocumentsRead } from "../../../test/sweep/documentsRead.ts";
import { mobileTarget } from "../../../test/sweep/mobileTarget.ts";

const FINAL_SUBMISSION = "looks through one tax year's runs for a final submission";

sweepDocumentsRead(mobileTarget, {
  small: "another person",
  readsWholeSets: {
    "employer.getHome": FINAL_SUBMISSION,
    "employer.getPayments": FINAL_SUBMISSION,
  },
  lookUps: ["auth.", "invites."],
});
