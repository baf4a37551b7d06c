/*
 * Tours the stops of employees and leavers.
 */
import { testTourOf } from "./tour.ts";

testTourOf("employees");
