/*
 * Runs the shared long-text sweep on the mobile API's routes.
 */
import { mobileTarget } from "../../../test/sweep/mobileTarget.ts";
import { sweepLongTexts } from "../../../test/sweep/sweep.ts";

sweepLongTexts(mobileTarget);
