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
    "worksreference",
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
    "payrollreference",
    "employeereference",
    "staffreference",
    "employeecode",
    "staffcode",
    "payrollcode",
    "personnelnumber",
    "reference",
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
    "ninumarasi",
  ],
  dateOfBirth: ["dob", "dofb", "birthdate", "dateofbirth", "dogumtarihi", "born", "birthday"],
  firstName: [
    "forename",
    "forenames",
    "firstname",
    "firstnames",
    "firstforename",
    "givenname",
    "givennames",
    "ad",
    "christianname",
    "christiannames",
    "first",
  ],
  middleName: [
    "middlename",
    "middlenames",
    "secondname",
    "secondforename",
    "ikinciad",
    "othernames",
    "otherforenames",
    "otherforename",
    "middleinitial",
    "middleinitials",
    "forename2",
    "firstname2",
  ],
  gender: ["sex", "cinsiyet", "mf", "legalsex", "sexatbirth"],
  title: ["ttl", "hitap", "salutation", "nametitle"],
  jobTitle: [
    "unvan",
    "job",
    "jobrole",
    "role",
    "position",
    "occupation",
    "gorev",
    "pozisyon",
    "positiontitle",
    "designation",
    "jobdescription",
  ],
  email: [
    "emailaddress",
    "mail",
    "eposta",
    "epostaadresi",
    "workemail",
    "personalemail",
    "payslipemail",
  ],
  phone: [
    "phonenumber",
    "phoneno",
    "telephone",
    "telephonenumber",
    "tel",
    "mobile",
    "telefon",
    "mobilenumber",
    "mobileno",
    "mobilephone",
    "homephone",
    "workphone",
    "contactnumber",
  ],
  passportNo: ["passport", "passportnumber", "pasaport"],
  fullAddress: [
    "address",
    "homeaddress",
    "address1",
    "addressline1",
    "street",
    "adres",
    "streetaddress",
    "residentialaddress",
    "addr1",
    "homeaddress1",
    "homeaddressline1",
  ],
  city: ["town", "towncity", "townorcity", "posttown", "sehir", "homecity", "hometown"],
  postcode: [
    "postalcode",
    "pcode",
    "zip",
    "zipcode",
    "postakodu",
    "homepostcode",
    "addresspostcode",
  ],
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
    "commenced",
    "datecommenced",
    "commencementdate",
    "datehired",
    "dateofhire",
    "employmentstart",
    "dateofcommencement",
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
    "datefinished",
    "finishdate",
    "lastday",
    "lastworkingday",
    "employmentend",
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
    "paycycle",
    "payinterval",
    "payrollfrequency",
    "paidevery",
  ],
  salaryType: ["paytype", "paidby", "ucretturu", "paybasis", "basisofpay", "salarybasis"],
  fixedSalary: [
    "salary",
    "annualsalary",
    "yearlysalary",
    "basicsalary",
    "annualpay",
    "salarypa",
    "maas",
    "yillikmaas",
    "salaryperannum",
    "salaryperyear",
    "payannual",
    "salaryannual",
    "salaryrate",
    "salaryorrate",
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
    "saatlikucret",
    "ratehour",
    "ratehourly",
    "perhour",
    "wageph",
    "rateph",
    "payperhour",
    "wageperhour",
  ],
  hoursBand: [
    "weeklyhours",
    "hoursperweek",
    "hoursaweek",
    "hoursweek",
    "hoursweekly",
    "haftaliksaat",
    "hourspw",
    "weeklycontracthours",
    "hourswk",
    "weeklycontractedhours",
  ],
  starterType: ["starterdeclaration", "starterstatement", "starterletter"],
  taxCode: ["vergikodu"],
  basisNonCumulative: [
    "w1m1",
    "wk1mth1",
    "week1month1basis",
    "taxbasis",
    "taxcodebasis",
    "noncumulative",
    "week1month1",
    "taxcodew1m1",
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
  studentLoan: ["studentloans", "nostudentloan", "sl", "ogrenimkredisi"],
  studentLoanPlan: ["loanplan", "slplan", "studentloantype", "studentloanplantype", "sltype"],
  pgLoan: ["postgraduateloan", "postgradloan", "pgl", "pgloan", "postgraduate"],
  workplacePension: [
    "pension",
    "inpension",
    "pensionmember",
    "autoenrolled",
    "emeklilik",
    "pensionstatus",
    "pensionscheme",
    "pensionmembership",
    "pensionschememember",
    "memberofpensionscheme",
    "autoenrolment",
    "autoenrolmentstatus",
    "aestatus",
  ],
  employeeRate: [
    "employeepension%",
    "employee%",
    "eepension%",
    "ee%",
    "employeecontribution%",
    "employeepensioncontribution%",
    "eecontribution%",
    "eepensioncontribution%",
    "pensionee%",
    "pensionemployee%",
    "employeepensionrate",
    "eerate",
    "pensioncontributionemployee%",
  ],
  employerRate: [
    "employerpension%",
    "employer%",
    "erpension%",
    "er%",
    "employercontribution%",
    "employerpensioncontribution%",
    "ercontribution%",
    "erpensioncontribution%",
    "pensioner%",
    "pensionemployer%",
    "employerpensionrate",
    "errate",
    "pensioncontributionemployer%",
  ],
  irregularPayment: ["irregularemployment", "irremp", "irregular"],
  offPayrollWorker: ["offpayroll", "ir35"],
  lastName: ["surname", "lastname", "familyname", "soyad", "last"],
};

/** Both names in one column. */
export const FULL_NAMES: ReadonlySet<string> = new Set([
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

const BEFORE_STREET =
  "house housename houseno housenumber housenameno housenamenumber housenameornumber housenumberorname flat".split(
    " ",
  );
const AFTER_STREET = ["locality", "village", "district"];

const SOMEBODY_ELSE = /nextofkin|^nok|emergency(?!tax)|^spouse|^partner|acildurum/u;
/** "Emergency contact" begins the columns of that person. "Emergency contact's phone" is the only one, or the last. */
const BEGINS_SOMEBODY =
  /^(?:nextofkin|nok|emergency|spouse|partner|contact|person|name|details|['’]s|[^\p{L}])+$/u;
const DETAIL =
  /^(?!work|payslip|employee|staff|home(?!phone|tel|mob))(?:.*(?:name|relation|contact|phone|tel|mob|mail|addr|street|town|city|county|country|post|zip|adres|sehir)|(?:title|number|soyad|ad)$)/u;
const COPY = / \(\d+\)$/u;

/** True for "Next of kin" and "Emergency contact's phone". */
export const isOfSomebodyElse = (heading: string) => SOMEBODY_ELSE.test(_norm(heading));

/**
 * The columns of somebody else: the details to the right of "Next of kin", and a heading that comes again further on. Two
 * columns "Address" side by side are the lines of one address.
 */
export function columnsOfOthers(headers: readonly string[]): Set<string> {
  let isSomebodyElse = false;
  return new Set(
    headers.filter((header, index) => {
      const norm = _norm(header);
      const isNamed = isOfSomebodyElse(header);
      isSomebodyElse = isNamed ? BEGINS_SOMEBODY.test(norm) : isSomebodyElse && DETAIL.test(norm);
      const first = header.replace(COPY, "");
      const isCopy = first !== header && headers.includes(first);
      const isBeside = headers[index - 1]?.replace(COPY, "") === first;
      return isNamed || isSomebodyElse || (isCopy && !isBeside);
    }),
  );
}

/**
 * All the columns of an address that the file splits, in the order of its lines: "Address 1" or "Address" and then
 * "Address 2", or the house, the street and the locality.
 */
export function addressColumns(header: string | undefined, headers: readonly string[]): string[] {
  if (header === undefined || !headers.includes(header)) return [];
  const stem = _norm(header).replace(/1$/u, "");
  const lines = /\d$/u.test(stem) ? [] : [2, 3, 4, 5].map((line) => `${stem}${line}`);
  const others = columnsOfOthers(headers);
  const isOwn = (other: string) => other !== header && others.has(other) === others.has(header);
  const named = (names: readonly string[]) =>
    names.flatMap((name) => headers.filter((other) => _norm(other) === name && isOwn(other)));
  return [...named(BEFORE_STREET), header, ...named(lines), ...named(AFTER_STREET)];
}

/** Every heading of a field, as `_norm` leaves it. */
export function namesOf(key: FieldKey, labelOf?: (key: FieldKey) => string): Set<string> {
  return new Set([_norm(key), _norm(labelOf?.(key) ?? key), ...(HEADER_SYNONYMS[key] ?? [])]);
}

export function autoMatchHeaders(
  headers: readonly string[],
  labelOf?: (key: FieldKey) => string,
): Matches {
  const free = new Map(headers.map((header) => [header, _norm(header)]));
  const matches: Matches = {};
  for (const { key } of EMPLOYEE_IMPORT_FIELDS) {
    const names = namesOf(key, labelOf);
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

/** How many fields a line names, if it is the line of headings. */
export type CountFields = (cells: readonly string[]) => number;

export const employeeFieldsIn: CountFields = (cells) => Object.keys(autoMatchHeaders(cells)).length;

/** The position of the headings: some files have a title and other lines above them. */
export function headingsAt(rows: readonly (readonly string[])[], fieldsIn: CountFields): number {
  const [first = []] = rows;
  if (fieldsIn(first) > 1) return 0;
  return Math.max(
    0,
    rows.slice(0, MOST_LINES_ABOVE).findIndex((cells) => fieldsIn(cells) > 2),
  );
}

/**
 * The line below `top` if that one only names groups, with gaps: "Employee", "Address" and "Pay" above "Surname", "DOB",
 * "Street", "Town" and "Salary".
 */
export function belowGroups(
  rows: readonly (readonly string[])[],
  top: number,
  fieldsIn: CountFields,
): number {
  const [groups = [], below = []] = rows.slice(top, top + 2);
  return groups.includes("") && fieldsIn(below) > fieldsIn(groups) ? top + 1 : top;
}
