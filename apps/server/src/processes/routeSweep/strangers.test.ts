/*
 * Runs the shared strangers sweep on the main API's routes.
 */
import { mainTarget } from "../../../test/sweep/mainTarget.ts";
import { sweepStrangers } from "../../../test/sweep/sweep.ts";

sweepStrangers(mainTarget);
