/*
 * Runs the shared long-text sweep on the main API's routes.
 */
import { mainTarget } from "../../../test/sweep/mainTarget.ts";
import { sweepLongTexts } from "../../../test/sweep/sweep.ts";

sweepLongTexts(mainTarget);
