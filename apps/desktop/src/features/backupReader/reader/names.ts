/** Guesses at the companies and people that a backup's text names. */
import {
  after,
  afterEach,
  DOMAIN,
  emailAddresses,
  matches,
  namesEndingIn,
  type Search,
  searchAll,
  TWO_WORDS,
} from "./search.ts";

/**
 * Kept apart from the stop words because companies are checked only against these: "Limited" may
 * well be part of a company's name.
 */
const SMALL_WORDS = new Set("the and or of in at to for with by".split(" "));
const STOP_WORDS = new Set([
  ...SMALL_WORDS,
  ...`list template payslip pay details report current tax year complete employee manager data file
    monthly weekly daily summary payment pension insurance loan fees rate type method algorithm
    road street avenue lane close drive way place court ltd limited company corp inc llc plc
    hello dear mr ms mrs`.split(/\s+/u),
]);

/**
 * Lower case, because the word sets hold only lower-case words.
 */
const wordsOf = (name: string) => name.toLowerCase().split(/ +/u);

const COMPANY_SEARCHES = [
  namesEndingIn("Ltd"),
  namesEndingIn("Limited"),
  ...afterEach(["Company", "Employer", "Client"], "[a-z][a-z &.,]{5,30}"),
  matches(DOMAIN),
];

export function extractStructuredCompanies(text: string) {
  const candidates = searchAll(text, COMPANY_SEARCHES, 3).filter(({ length }) => length < 50);
  // Exact duplicates go first, then names with digits or other signs, then those made up only of
  // small words. Numbers are given last, so they have no gaps. A name such as "Bank of Leeds"
  // stays, since not all of its words are small.
  return [...new Set(candidates)]
    .filter((name) => /^[a-z &.,]+$/iu.test(name))
    .filter((name) => !wordsOf(name).every((word) => SMALL_WORDS.has(word)))
    .map((name, index) => ({ id: `company_${index + 1}`, name, type: "company" as const }));
}

type Detail = "nino" | "email" | "phone" | "address";

interface Candidate {
  value: string;
  detail?: Detail;
}

const greeting = (word: string) => matches(new RegExp(`${word} +(${TWO_WORDS})`, "giu"));

/**
 * The order matters, because the first candidate decides an entry's spelling and number. The
 * case-sensitive search for two capitalised words comes first, so a name written that way is
 * recorded before the greetings, which ignore case, can offer it differently. Rows without a
 * detail only supply names.
 */
const EMPLOYEE_SEARCHES: [searches: Search[], detail?: Detail][] = [
  [[matches(/[A-Z][a-z]{2,} +[A-Z][a-z]{2,}/gu)]],
  [afterEach(["Employee", "Name", "Staff"], TWO_WORDS)],
  [["Hello", "Dear", "Mr", "Ms", "Mrs"].map((word) => greeting(word))],
  [[matches(/[A-Z]{2}\d{6}[A-Z]/gu), ...afterEach(["NI", "NINO"], String.raw`[a-z\d]+`)], "nino"],
  [[emailAddresses], "email"],
  [[matches(/\d{3}[-. ]?\d{3}[-. ]?\d{4}/gu), matches(/\+44 ?\d{10}/gu)], "phone"],
  [[after("Address", String.raw`[a-z\d ,.-]+`)], "address"],
  [[after("Postcode", String.raw`[a-z\d ]+`)]],
];

export interface GuessedEmployee {
  id: string;
  name: string;
  type: "employee";
  details: Record<Detail, string>;
}

/** Candidates that differ only in case are one entry, with the number and spelling of the first. */
export function groupEmployeeData(candidates: Candidate[]): GuessedEmployee[] {
  const entries = new Map<string, GuessedEmployee>();
  for (const [index, { value, detail }] of candidates.entries()) {
    // "John Smith", "JOHN SMITH" and "Jane Doe" give two entries, employee_1 and employee_3, since
    // the number is the candidate's position and a repeat uses one up.
    const key = value.toLowerCase();
    const entry = entries.get(key) ?? {
      id: `employee_${index + 1}`,
      name: value,
      type: "employee",
      details: { nino: "", email: "", phone: "", address: "" },
    };
    // A later candidate for the same entry and detail overwrites the earlier value, while name and
    // number stay.
    if (detail) entry.details[detail] = value;
    entries.set(key, entry);
  }
  return [...entries.values()];
}

/**
 * Both words need a capital and at least two small letters, so "Jo Smith" fails. A single stop
 * word is enough to reject a name: "Tax Code" fails because of "tax".
 */
function isPersonName(name: string): boolean {
  return (
    name.length <= 50 &&
    /^[A-Z][a-z]{2,} +[A-Z][a-z]{2,}$/u.test(name) &&
    !wordsOf(name).some((word) => STOP_WORDS.has(word))
  );
}

export function extractStructuredEmployees(text: string): GuessedEmployee[] {
  const candidates = EMPLOYEE_SEARCHES.flatMap(([searches, detail]) =>
    searchAll(text, searches, 3).map((value) => ({ value, detail })),
  );
  // Filtering comes after grouping, so the ids of the people who remain can have gaps.
  return groupEmployeeData(candidates).filter(({ name }) => isPersonName(name));
}
