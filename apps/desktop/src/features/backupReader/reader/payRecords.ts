/** Guesses at the pay figures in a backup's text. */
import { after, matches, NUMBER, type Search } from "./search.ts";

export type Category =
  | "salary"
  | "deduction"
  | "allowance"
  | "date"
  | "document"
  | "amount"
  | "other";

export interface PayRecord {
  id: string;
  value: string;
  type: "payroll_data";
  source: "pattern_match";
  /** The name of the rule that found it. */
  pattern: string;
  category: Category;
}

interface Rule {
  name: string;
  category: Category;
  search: Search;
}

function keyword(name: string, category: Category, value = NUMBER): Rule {
  return { name, category, search: after(name, value) };
}

const TITLE = String.raw`[a-z\d .,-]+`;

const RULES: Rule[] = [
  keyword("Salary", "salary"),
  keyword("Wage", "salary"),
  keyword("Pay", "other"),
  keyword("Amount", "other"),
  keyword("Gross", "other"),
  keyword("Net", "other"),
  keyword("Basic", "salary"),
  keyword("Tax", "deduction"),
  keyword("NI", "deduction"),
  keyword("Pension", "other"),
  keyword("Deduction", "other"),
  keyword("Payment", "other"),
  keyword("Bonus", "allowance"),
  keyword("Overtime", "allowance"),
  keyword("Payslip", "document", TITLE),
  keyword("Payroll", "document", TITLE),
  keyword("Date", "date", String.raw`\d{2}[/.-]\d{2}[/.-]\d{4}`),
  keyword("Period", "date", String.raw`[a-z\d ]+`),
  { name: "$ n", category: "amount", search: matches(/[£$€] ?[\d.,]+/gu) },
  // Without the lookbehind, a long run of digits would be rescanned from every digit.
  { name: "n $", category: "amount", search: matches(/(?<![\d.,])[\d.,]+ ?[£$€]/gu) },
  { name: "n", category: "other", search: matches(/\d+\.?\d*/gu) },
];

export function categorizePayrollRecords(all: PayRecord[]) {
  const of = (wanted: Category) => all.filter(({ category }) => category === wanted);
  const categorized = {
    salaries: of("salary"),
    deductions: of("deduction"),
    allowances: of("allowance"),
    dates: of("date"),
    documents: of("document"),
    amounts: of("amount"),
    others: of("other"),
  };
  const summary = {
    total: all.length,
    salaries: categorized.salaries.length,
    deductions: categorized.deductions.length,
    allowances: categorized.allowances.length,
    dates: categorized.dates.length,
    documents: categorized.documents.length,
    amounts: categorized.amounts.length,
  };
  return { all, categorized, summary };
}

export function extractStructuredPayrolls(text: string) {
  const records: PayRecord[] = [];
  for (const { name: pattern, category, search } of RULES) {
    for (const value of search(text)) {
      const id = `payroll_${records.length + 1}`;
      records.push({ id, value, type: "payroll_data", source: "pattern_match", pattern, category });
    }
  }
  return categorizePayrollRecords(records);
}
