/** Student loan plans as employees' records, payrolls and the FPS name them. */

/** The FPS plan types; there is no "03". */
export type StudentLoanPlan = "01" | "02" | "04" | "05";

/** The student loan that a payment deducted. An empty plan says that none was operated. */
export interface StudentLoanRecovered {
  planType: StudentLoanPlan | "";
  /** Whole pounds. */
  amount: number;
}
