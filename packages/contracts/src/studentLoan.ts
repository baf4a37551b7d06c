/** Student loan plans as employees' records, payrolls and the FPS name them. */

/** The FPS plan types; there is no "03". */
export type StudentLoanPlan = "01" | "02" | "04" | "05";
