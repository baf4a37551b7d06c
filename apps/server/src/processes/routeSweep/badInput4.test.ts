/*
 * Runs the shared bad-input sweep on the main API's routes.
 */
import { mainTarget } from "../../../test/sweep/mainTarget.ts";
import { sweepBadInput } from "../../../test/sweep/sweep.ts";

sweepBadInput(mainTarget, 4, 4);
