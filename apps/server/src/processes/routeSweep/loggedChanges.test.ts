/*
 * Runs the shared logged-changes sweep on the main API, without exceptions.
 */
import { sweepLoggedChanges } from "../../../test/sweep/loggedChanges.ts";
import { mainTarget } from "../../../test/sweep/mainTarget.ts";

sweepLoggedChanges(mainTarget);
