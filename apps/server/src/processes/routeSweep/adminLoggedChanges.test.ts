import { adminTarget } from "../../../test/sweep/adminTarget.ts";
import { sweepLoggedChanges } from "../../../test/sweep/loggedChanges.ts";

sweepLoggedChanges(adminTarget, {
  collection: "admin_audit_logs",
  unlogged: [
    "auth.refresh",
    "auth.logout",
    "taxYears.previewChanges",
    "support.markSeen",
    // Of these, only a tax year that has to follow a new schema is logged.
    "fpsValidator.validate",
    "fpsValidator.removeSchema",
    "epsValidator.validate",
    "epsValidator.upsertSchema",
    "epsValidator.removeSchema",
  ],
});
