/*
 * Tours all other stops, including those without a sign-in.
 */
import { testTourOf } from "./tour.ts";

testTourOf("others");
