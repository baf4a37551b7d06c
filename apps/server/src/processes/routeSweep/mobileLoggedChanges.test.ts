/*
 * Runs the shared logged-changes sweep on the mobile API, without exceptions.
 */
import { sweepLoggedChanges } from "../../../test/sweep/loggedChanges.ts";
import { mobileTarget } from "../../../test/sweep/mobileTarget.ts";

sweepLoggedChanges(mobileTarget);
