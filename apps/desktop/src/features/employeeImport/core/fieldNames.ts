/** What files call each field in their headings, as `_norm` leaves it. */
import type { FieldKey } from "./fields.ts";

/**
 * The value is one string that holds all the names of a field, with a single space between them,
 * so a name can't contain a space itself. Write "Pay frequency" as payfrequency, in lower case and
 * in one word. Signs such as % and £ belong to the name: "employer%" and "£hour" are not the same
 * as "employer" and "hour". The keys are checked against FieldKey, so a misspelt field doesn't
 * compile, but the words are plain text and nothing checks them. A field without other names may
 * be left out.
 */
type Names = Partial<Record<FieldKey, string>>;

/**
 * Splits each string at its spaces: the title "ttl hitap salutation nametitle" becomes the entry
 * "title" with a list of four names. The split takes every single space, so two in a row, or one
 * at either end, would add an empty name to the list. A field that is left out has no entry, and
 * `get` then gives undefined, not an empty list. One word may stand under several fields, as
 * "post" does below for both the postcode and the job title. Nothing here reports or settles that,
 * so look for a word in both lists before adding it.
 */
const byField = (names: Names): ReadonlyMap<string, readonly string[]> =>
  new Map(Object.entries(names).map(([key, words]) => [key, words.split(" ")]));

/** A field also matches its own key and its label. */
export const SYNONYMS = byField({
  payrollId:
    "payrollno payrollnumber payrollref payref payreference payid worksno worksnumber worksnum worksreference employeeno employeenumber employeeid empno empid staffno staffnumber staffid clock clockno clocknumber personelno personelnumarasi sicilno sicilnumarasi bordrono bordronumarasi calisanno payrollreference employeereference staffreference employeecode staffcode payrollcode personnelnumber reference",
  nicNumber:
    "nationalinsuranceno ninum nino ninumber nationalinsurancenumber nationalinsurance ni ninumarasi",
  dateOfBirth: "dob dofb birthdate dogumtarihi born birthday",
  firstName:
    "forename forenames firstnames firstforename givenname givennames ad christianname christiannames first",
  middleName:
    "middlenames secondforename ikinciad othernames otherforenames otherforename middleinitial middleinitials forename2 firstname2",
  gender: "sex cinsiyet mf legalsex sexatbirth",
  title: "ttl hitap salutation nametitle",
  jobTitle:
    "unvan job jobrole role position occupation gorev pozisyon positiontitle posttitle designation jobdescription",
  email: "emailaddress mail eposta epostaadresi workemail personalemail payslipemail",
  phone:
    "phonenumber phoneno telephone telephonenumber tel telefon homephone workphone contactnumber",
  mobilePhone:
    "mobile mobilenumber mobileno mobilephonenumber mobiletelephone mobiletel phonemobile telmobile telephonemobile ceptelefonu",
  passportNo: "passport passportnumber pasaport",
  fullAddress:
    "address homeaddress address1 addressline1 street adres streetaddress residentialaddress addr1 homeaddress1 homeaddressline1",
  city: "town towncity townorcity posttown sehir homecity hometown",
  postcode: "postalcode pcode zip zipcode postakodu homepostcode addresspostcode",
  dateStarted:
    "doj startdt strtdt startdate started joined datejoined joiningdate dateofjoining joindate hiredate employmentstartdate isebaslamatarihi isegiristarihi giristarihi commenced datecommenced commencementdate datehired dateofhire dateengaged employmentstart dateofcommencement",
  leavingDate:
    "leftdt leavedt enddt leavedate leaverdate dateleft left leftdate dateofleaving enddate employmentenddate terminationdate ayrilistarihi istenayrilistarihi cikistarihi datefinished finishdate lastday lastworkingday employmentend",
  payrollType:
    "payfreq payfrequency paymentfrequency frequency freq payperiod payschedule odemesikligi paycycle payinterval payrollfrequency paidevery",
  hoursTotal: "hoursperpayperiod hoursperperiod standardhoursperperiod standardhoursperpayperiod",
  salaryType: "paytype typeofpay paidby ucretturu paybasis basisofpay salarybasis",
  fixedSalary:
    "annsal salary annualsalary yearlysalary basicsalary annualpay salarypa maas yillikmaas salaryperannum salaryperyear payannual salaryannual salaryrate",
  hourlyPrice:
    "hrlyrt hrrate hrlyrate hourlyrate hourlypay hourlywage rate payrate rateofpay rateperhour saatucreti saatlikucret ratehour ratehourly perhour wageph rateph payperhour wageperhour",
  hoursBand:
    "hrsweek hrsperwk stdhrswk weeklyhours hoursperweek hoursaweek hoursweek hoursweekly haftaliksaat hourspw weeklycontracthours hourswk weeklycontractedhours",
  starterType: "starterdeclaration starterstatement starterletter",
  taxCode: "vergikodu",
  basisNonCumulative:
    "w1m1 wk1mth1 week1month1basis taxbasis taxcodebasis noncumulative week1month1 taxcodew1m1",
  nicCategory:
    "nicategory nicat nicode nicletter niletter nicategoryletter nitable nitableletter nikategorisi",
  studentLoan: "studentloans studloan nostudentloan sl ogrenimkredisi",
  studentLoanPlan: "loanplan slplan studentloantype studentloanplantype sltype",
  pgLoan: "postgraduateloan postgradloan pgl postgraduate",
  workplacePension:
    "pension inpension inpensionscheme pensionmember autoenrolled emeklilik pensionstatus pensionscheme pensionmembership pensionschememember memberofpensionscheme autoenrolment autoenrolmentstatus aestatus",
  employeeRate:
    "eepen% eepens% employeepension% employee% eepension% ee% employeecontribution% employeepensioncontribution% eecontribution% eepensioncontribution% pensionee% pensionemployee% employeepensionrate eerate pensioncontributionemployee%",
  employerRate:
    "erpen% erpens% employerpension% employer% erpension% er% employercontribution% employerpensioncontribution% ercontribution% erpensioncontribution% pensioner% pensionemployer% employerpensionrate errate pensioncontributionemployer%",
  irregularPayment: "irregularemployment irremp irregular",
  offPayrollWorker: "offpayroll ir35",
  lastName: "surname familyname soyad last",
});

/** Names for which only the cells can tell what the column is. */
export const VAGUE_NAMES = byField({
  // Beside a surname, this is a middle name, which nobody needs.
  lastName: "secondname",
  dateStarted:
    "from since joining employed employedfrom employedsince dateemployed servicestartdate continuousservice engagementstart engaged appointed dateappointed baslangic baslangictarihi",
  payrollId: "payroll",
  dateOfBirth: "birth",
  gender: "maleorfemale",
  starterType: "statement statementappliesto",
  postcode: "post",
  jobTitle: "post trade title",
  pgLoan: "pg",
  leavingDate: "leaving leave leaver end ended ends finish finished until",
  payrollType:
    "paytype paid paidhowoften howoftenpaid howoften pay period paymentperiod schedule payroll paygroup payrollgroup wm mw weekmth weekmonth wklymthly weeklymthly",
  fullAddress:
    "housestreet housenamestreet housenumberstreet numberstreet buildingstreet flatstreet road",
  hourlyPrice: "hourly wage wages pay basic £hour",
  hoursBand: "contracted contractedhours",
  basisNonCumulative:
    "basis wk1 week1 w1 cumulative cumulativebasis cumulativetax taxbasiscumulative",
  employeeRate: "eecont% employeecont%",
  employerRate: "ercont% employercont%",
  salaryType: "type basis compensationtype remunerationtype remuneration",
  taxCode: "code codenumber tax payecode",
  nicCategory:
    "table letter ni ni2 nic category tableletter niclass nationalinsurancecategory nationalinsurancecategoryletter",
  studentLoan: "loan loans sloan slc",
  studentLoanPlan: "plan",
  workplacePension:
    "enrolled enrolment pensionenrolled pensionenrolment pensionenrolmentstatus enrolledinpension optout optedout pensionoptout pensionoptedout optedoutofpension",
});

/** Both names in one column. */
export const FULL_NAMES: ReadonlySet<string> = new Set(
  "name fullname employeename staffname nameofemployee adsoyad adisoyadi".split(" "),
);
/**
 * These words name a person and not a name, so the column below them may as well hold a staff
 * number or something else about that person. They are kept apart from the set above, in which
 * each word itself says that it is about names: "employeename" is there, and "employee" is here. A
 * set finds whole headings only, so "driver" doesn't cover "drivers", and each spelling needs its
 * own word. No word is in both sets. Keep it so, or a heading would count as clear and vague at
 * once.
 */
export const VAGUE_FULL_NAMES: ReadonlySet<string> = new Set(
  "employee staff staffmember worker person displayname operative colleague teammember driver who".split(
    " ",
  ),
);

/**
 * Headings whose words come in any order: "Contract hrs (per week)", "Rate of pay per hour" and "Name (first)". Each has the name
 * that they stand for, the words of which one of each group must be there, and others that change nothing. Any further word may
 * name another column.
 */
export const COMPOSED_NAMES = (
  [
    ["firstname", "first|forename|given", "name"],
    ["surname", "family|last|surname name|surname", "last"],
    ["dob", "birth|born|dob", "date day"],
    ["jobtitle", "job|position|role", "company contract in title"],
    [
      "startdate",
      "began|begin|commenced|commencement|hired|joined|start|started|starting|starts",
      "company contract date day job on work",
    ],
    ["startdate", "employment date", ""],
    ["startdate", "first day", "work working"],
    // The end of a contract may be followed by the next one.
    ["leavingdate", "left|leaving|termination", "company date day job on work"],
    ["leavingdate", "last day", "work working"],
    ["leavingdate", "employment end|ended", "date"],
    ["starterdeclaration", "starter checklist|declaration|form|letter|statement", "hmrc new"],
    ["payfrequency", "cycle|frequency|period|schedule", "contract pay payment payroll salary wage"],
    ["payfrequency", "weekly monthly", "or paid pay"],
    ["salarytype", "hourly salaried|salary", "or paid"],
    [
      "annualsalary",
      "annual|annum|year|yearly pay|rate|remuneration|salary|wage",
      "amount contract",
    ],
    ["salary", "salary", "amount contract"],
    ["hourlyrate", "hour|hourly £|pay|rate|salary|wage", "contract"],
    ["rate", "rate", "contract pay wage"],
    ["weeklyhours", "hours week|weekly", "contract guaranteed number work worked working"],
    ["contractedhours", "contract|contracted|guaranteed hours", "number work working"],
    ["hours", "hours", "number work working"],
  ] as const
).map(([name, needed, others]) => {
  // A space separates the groups and a bar the choices within one. "hour|hourly
  // £|pay|rate|salary|wage" gives two groups: hour or hourly, and one of £, pay, rate, salary and
  // wage. So "employment end|ended" means employment with either end or ended, and "weekly
  // monthly" asks for both words. A word may be in two groups: "surname" alone has one of each in
  // the entry for surnames. The words of the groups also go into `known`, so the third string
  // lists only the additional ones. Where that is empty, `known` gets an empty string, which
  // equals no real word.
  const groups = needed.split(" ").map((group) => group.split("|"));
  return { name, groups, known: new Set([...groups.flat(), ...others.split(" ")]) };
});
