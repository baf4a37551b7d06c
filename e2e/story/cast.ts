/** The people of the story, and what they are paid. */
export const AGENT = {
  firstName: "Nora",
  lastName: "Weir",
  office: "Weir Payroll",
  hmrcAgentId: "HR1234",
  gatewayPassword: "first gateway secret",
  email: "nora@weir.example",
  password: "four quiet harbours",
};

export const NEXT_AGENT: typeof AGENT = {
  firstName: "Ayla",
  lastName: "Demir",
  office: "Demir Accountancy",
  hmrcAgentId: "HR5678",
  gatewayPassword: "second gateway secret",
  email: "ayla@demir.example",
  password: "five tall lanterns",
};

export const COMPANY = { name: "Wharfe Cycles Ltd", utr: "2234567890" };

export const OWNER = {
  name: "Ruth Calder",
  nino: "AB710001A",
  email: "ruth@wharfe.example",
  password: "a long walk in the hills",
  pin: "739184",
};

export const EMPLOYEE = {
  name: "Ben Ash",
  nino: "AB710002B",
  email: "ben@home.example",
  password: "six red bicycle bells",
  pin: "582647",
};

export const LEAVER = { name: "Cal Birch", nino: "AB710003C", email: "cal@home.example" };

export const OCTOBER_HOURS = "152.5";

/**
 * Worked out by hand, in pence, for code 1257L on a month 1 basis and NI category A in 2026-27:
 * tax is 20% of the whole pounds above £1,048.26, the employee's NI 8% above £1,048,
 * and the employer's NI 15% above £417.
 *
 * |                          | gross |    tax |     NI | employer's NI |      net |
 * | Ruth, both months        | 3,000 | 390.20 | 156.16 |        387.45 | 2,453.64 |
 * | Ben, October (152.5 h)   | 2,135 | 217.20 |  86.96 |        257.70 | 1,830.84 |
 * | Ben, November (160 h)    | 2,240 | 238.20 |  95.36 |        273.45 | 1,906.44 |
 * | Cal, October             | 2,500 | 290.20 | 116.16 |        312.45 | 2,093.64 |
 */
export const OCTOBER = {
  name: "October",
  today: "2026-10-26",
  payDate: "26/10/2026",
  taxMonth: 7,
  totals: { netPence: 637_812, hmrcPence: 221_448 },
  employeeNetPence: 183_084,
};

export const NOVEMBER: typeof OCTOBER = {
  name: "November",
  today: "2026-11-26",
  payDate: "26/11/2026",
  taxMonth: 8,
  totals: { netPence: 436_008, hmrcPence: 154_082 },
  employeeNetPence: 190_644,
};

export type Month = typeof OCTOBER;
export type Totals = Month["totals"];
