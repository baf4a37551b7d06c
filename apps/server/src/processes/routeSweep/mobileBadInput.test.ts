/*
 * Runs the shared bad-input sweep on the mobile API's routes.
 */
import { mobileTarget } from "../../../test/sweep/mobileTarget.ts";
import { sweepBadInput } from "../../../test/sweep/sweep.ts";

sweepBadInput(mobileTarget, 1, 1);
