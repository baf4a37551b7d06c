/*
 * Declares the visits of the third share when it loads.
 */
import { testTourShare } from "./tour.ts";

testTourShare(3);
