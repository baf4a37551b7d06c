/*
 * Runs the shared chosen-indexes check on the mobile API, without extra work.
 */
import { sweepChosenIndexes } from "../../../test/sweep/chosenIndexes.ts";
import { mobileTarget } from "../../../test/sweep/mobileTarget.ts";

sweepChosenIndexes(mobileTarget);
