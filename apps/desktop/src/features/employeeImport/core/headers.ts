import { EMPLOYEE_IMPORT_FIELDS, type FieldKey, type Matches } from "./fields.ts";

/** Already normalised. A field also matches its own key and its label. */
export const HEADER_SYNONYMS: Partial<Record<FieldKey, readonly string[]>> = {
  payrollId: [
    "payrollid",
    "payrollno",
    "payrollnumber",
    "payrollref",
    "payid",
    "worksno",
    "worksnumber",
    "worksnum",
    "employeeno",
    "employeenumber",
    "employeeid",
    "empno",
    "empid",
    "staffno",
    "staffnumber",
    "staffid",
    "clock",
    "clockno",
    "clocknumber",
    "personelno",
    "personelnumarasi",
    "sicilno",
    "sicilnumarasi",
    "bordrono",
    "bordronumarasi",
    "calisanno",
  ],
  nicNumber: [
    "nationalinsuranceno",
    "ninum",

    "nino",
    "ninumber",
    "nationalinsurancenumber",
    "nationalinsurance",
    "ni",
    "nicnumber",
  ],
  dateOfBirth: ["dob", "birthdate", "dateofbirth", "dogumtarihi"],
  firstName: [
    "forename",
    "forenames",
    "firstname",
    "firstnames",
    "firstforename",
    "givenname",
    "givennames",
    "ad",
  ],
  middleName: ["middlename", "middlenames", "secondname", "secondforename", "ikinciad"],
  gender: ["sex", "cinsiyet"],
  title: ["ttl", "hitap", "salutation"],
  jobTitle: ["unvan", "job", "jobrole", "role", "position", "occupation", "gorev", "pozisyon"],
  email: ["emailaddress", "mail", "eposta", "epostaadresi"],
  phone: ["phonenumber", "phoneno", "telephone", "telephonenumber", "tel", "mobile", "telefon"],
  passportNo: ["passport", "passportnumber", "pasaport"],
  fullAddress: ["address", "homeaddress", "address1", "addressline1", "street", "adres"],
  city: ["town", "towncity", "townorcity", "posttown", "sehir"],
  postcode: ["postalcode", "zip", "zipcode", "postakodu"],
  dateStarted: [
    "startdate",
    "started",
    "joined",
    "datejoined",
    "joiningdate",
    "dateofjoining",
    "joindate",
    "hiredate",
    "employmentstartdate",
    "isebaslamatarihi",
    "isegiristarihi",
    "giristarihi",
  ],
  leavingDate: [
    "leavedate",
    "leaverdate",
    "dateleft",
    "left",
    "leftdate",
    "dateofleaving",
    "enddate",
    "employmentenddate",
    "terminationdate",
    "ayrilistarihi",
    "istenayrilistarihi",
    "cikistarihi",
  ],
  payrollType: [
    "payfreq",
    "payfrequency",
    "paymentfrequency",
    "frequency",
    "freq",
    "payperiod",
    "payschedule",
    "odemesikligi",
  ],
  salaryType: ["paytype", "paidby", "ucretturu"],
  fixedSalary: [
    "salary",
    "annualsalary",
    "yearlysalary",
    "basicsalary",
    "annualpay",
    "salarypa",
    "maas",
    "yillikmaas",
  ],
  hourlyPrice: [
    "hourlyrate",
    "hourlypay",
    "hourlywage",
    "rate",
    "payrate",
    "rateofpay",
    "rateperhour",
    "saatucreti",
  ],
  hoursBand: ["weeklyhours", "hoursperweek", "hoursweek", "contractedhours", "haftaliksaat"],
  taxCode: ["vergikodu"],
  basisNonCumulative: [
    "w1m1",
    "wk1mth1",
    "week1month1basis",
    "taxbasis",
    "taxcodebasis",
    "basis",
    "noncumulative",
  ],
  nicCategory: [
    "nicategory",
    "nicat",
    "nicode",
    "nicletter",
    "niletter",
    "nicategoryletter",
    "nitable",
    "nitableletter",
    "nikategorisi",
  ],
  studentLoan: ["studentloans", "sl", "ogrenimkredisi"],
  studentLoanPlan: ["loanplan", "slplan", "studentloantype"],
  pgLoan: ["postgraduateloan", "postgradloan", "pgl"],
  workplacePension: ["pension", "inpension", "pensionmember", "autoenrolled", "emeklilik"],
  employeeRate: ["employeepension%", "employee%", "eepension%", "ee%", "employeecontribution%"],
  employerRate: ["employerpension%", "employer%", "erpension%", "er%", "employercontribution%"],
  irregularPayment: ["irregularemployment", "irremp", "irregular"],
  offPayrollWorker: ["offpayroll", "ir35"],
  lastName: ["surname", "lastname", "familyname", "soyad"],
};

/** Both names in one column. */
const FULL_NAMES: ReadonlySet<string> = new Set([
  "name",
  "fullname",
  "employeename",
  "staffname",
  "adsoyad",
  "adisoyadi",
]);

const TURKISH_LETTERS = "ışçğöü";
const PLAIN_LETTERS = "iscgou";

/** "SİCİL NO" gives "sicilno". In lower case, İ is an i followed by the combining dot U+0307. */
export function _norm(header: string | number | null | undefined): string {
  return String(header ?? "")
    .toLowerCase()
    .replaceAll("\u0307", "")
    .replaceAll(/[\s._\-#/()]/gu, "")
    .replaceAll(/[ışçğöü]/gu, (letter) => PLAIN_LETTERS.charAt(TURKISH_LETTERS.indexOf(letter)));
}

/** The other lines of an address that the file splits: "Address 2" and so on, after "Address 1". */
export function continuedIn(header: string | undefined, headers: readonly string[]): string[] {
  const stem = /^(.*\D)1$/u.exec(_norm(header))?.[1];
  if (stem === undefined) return [];
  return [2, 3, 4].flatMap((line) => headers.filter((other) => _norm(other) === `${stem}${line}`));
}

export function autoMatchHeaders(
  headers: readonly string[],
  labelOf?: (key: FieldKey) => string,
): Matches {
  const free = new Map(headers.map((header) => [header, _norm(header)]));
  const matches: Matches = {};
  for (const { key } of EMPLOYEE_IMPORT_FIELDS) {
    const names = new Set([
      _norm(key),
      _norm(labelOf?.(key) ?? key),
      ...(HEADER_SYNONYMS[key] ?? []),
    ]);
    const header = [...free].find(([, normalised]) => names.has(normalised))?.[0];
    if (header === undefined) continue;
    matches[key] = header;
    free.delete(header);
  }
  const fullName = [...free].find(([, normalised]) => FULL_NAMES.has(normalised))?.[0];
  if (matches.firstName || matches.lastName || !fullName) return matches;
  return { ...matches, firstName: fullName, lastName: fullName };
}

export const MOST_LINES_ABOVE = 10;

/** The position of the headings: some files have a title and other lines above them. */
export function headingsAt(rows: readonly (readonly string[])[]): number {
  const fieldsIn = (cells: readonly string[]) => Object.keys(autoMatchHeaders(cells)).length;
  const [first = []] = rows;
  if (fieldsIn(first) > 1) return 0;
  return Math.max(
    0,
    rows.slice(0, MOST_LINES_ABOVE).findIndex((cells) => fieldsIn(cells) > 2),
  );
}
