/*
 * Declares the visits of the first share when it loads.
 */
import { testTourShare } from "./tour.ts";

testTourShare(1);
