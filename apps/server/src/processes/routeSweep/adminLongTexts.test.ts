/*
 * Runs the shared long-text sweep on the admin API, naming three routes.
 */
import { adminTarget } from "../../../test/sweep/adminTarget.ts";
import { sweepLongTexts } from "../../../test/sweep/sweep.ts";

sweepLongTexts(adminTarget, ["settings.upsert", "taxYears.create", "taxYears.update"]);
