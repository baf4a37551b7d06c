/** The names of one person, which some files keep in one column or with the title: "SMITH, John (Mr)". */
import { foldText } from "@quorvex/rules/text/search";
import type { CellValue } from "./coerce.ts";
import { meaningOf, wordsOf } from "./words.ts";

const TITLE_WORDS = wordsOf("title")
  .map(([word]) => word)
  .join("|");
const TITLE_FIRST = new RegExp(`^(${TITLE_WORDS})(?:\\.\\s*|\\s+)(.+)$`, "iu");
const TITLE_LAST = new RegExp(`^(.+?)[\\s,]+\\(?(${TITLE_WORDS})\\.?\\)?$`, "iu");

/** Degrees, professions and honours that people write behind their names. "Ba" and "Ma" are surnames, too. */
const LETTERS =
  "ACA ACCA ACILEX ACMA ATT BDS BEd BEM BEng BSc BVetMed BVMS BVSc CBE CEng CTA DPhil FCA FCCA FCILEX FRCVS FRICS IEng LLB MAAT MBA MBBS MBChB MBE MCIOB MCIPD MCIPP MCIPS MCSP MEd MIET MRCGP MRCP MRCVS MRICS MRPharmS MSc OBE PGCE PhD QTS RDN RGN RIBA RMN RVN SRN".split(
    " ",
  );
const LETTERS_BEHIND = new RegExp(
  `(?:[\\s,]+(?:${LETTERS.flatMap((letters) => [letters, letters.toUpperCase()]).join("|")}))+$`,
  "u",
);

/** "Robert (Bob)" and "Price (née Low), RVN": HMRC knows him as Robert, and her as Price. */
function withoutRemarks(name: string): string {
  const bare = name.replaceAll(/\s*\([^()]+\)/gu, "").replace(LETTERS_BEHIND, "");
  return bare.trim() || name;
}

/** "Mr John" gives "John" and "Mr". */
export function splitTitle(text: string): { name: string; title?: string } {
  const [, first, after] = TITLE_FIRST.exec(text) ?? [];
  const [, before, last] = TITLE_LAST.exec(text) ?? [];
  const name = after ?? before;
  if (name === undefined) return { name: text };
  return { name, title: String(meaningOf("title", first ?? last ?? "")) };
}

interface Names {
  firstName: string;
  lastName: string;
  title?: string;
}

/** Which name a column without commas begins with. */
export type NameOrder = "firstName" | "lastName";

/** "AHMED" and "McDONALD", but not "JP", which may be two initials. */
const IN_CAPITALS = /^(?:Ma?c|\p{Lu}['’])?\p{Lu}[\p{Lu}'’-]{2,}$/u;
/** Other such letters: "HCPC" is hardly a surname. */
const WITHOUT_VOWELS = /^[B-DF-HJ-NP-TV-XZ]+$/u;
const INITIALS = /^(?:\p{L}\.?|(?:\p{L}\.){2,})$/u;
/** The first word of "van der Berg" and "de Souza". */
const SURNAME_BEGINS =
  /^(?:al|ap|bin|da|de|del|della|den|der|di|dos|du|el|ibn|la|le|mac|st|ten|ter|van|von)\.?$/iu;

function namesAt(words: readonly string[], at: number, order: NameOrder): Names | undefined {
  const [before = "", after = ""] = [words.slice(0, at), words.slice(at)].map((part) =>
    part.join(" "),
  );
  if (!before || !after) return undefined;
  return order === "firstName"
    ? { firstName: before, lastName: after }
    : { firstName: after, lastName: before };
}

/** How many words the surname has at the beginning of the name. */
const surnameLength = (words: readonly string[]) =>
  words.findIndex((word) => !SURNAME_BEGINS.test(word)) + 1;

/** A name that shows its surname: "SMITH, John", "AHMED Sara", "Sara AHMED", "Booth K." and "K. Booth". */
function splitClearName(text: string): Names | undefined {
  const [lastName, firstName, ...more] = text.split(",").map((part) => part.trim());
  if (lastName && firstName && more.length === 0) return { firstName, lastName };
  if (text.includes(",")) return undefined;
  const words = text.trim().split(/\s+/u);
  const isCapital = (word: string) => IN_CAPITALS.test(word);
  const isInitial = (word: string) => INITIALS.test(word);
  const capitals = words.filter(isCapital).length;
  if (capitals > 0 && capitals < words.length) {
    const others = words.length - capitals;
    if (words.slice(0, capitals).every(isCapital)) return namesAt(words, capitals, "lastName");
    const isSurname = others === 1 || !WITHOUT_VOWELS.test(words.at(-1) ?? "");
    if (isSurname && words.slice(others).every(isCapital))
      return namesAt(words, others, "firstName");
  }
  const initials = words.filter(isInitial).length;
  if (initials !== words.length - 1 || initials === 0) return undefined;
  if (!isInitial(words[0] ?? "")) return namesAt(words, 1, "lastName");
  return isInitial(words.at(-1) ?? "") ? undefined : namesAt(words, initials, "firstName");
}

function splitBareName(text: string, order: NameOrder): Names | undefined {
  const clear = splitClearName(text);
  const words = text.trim().split(/\s+/u);
  return (
    clear ?? (words.length === 2 && !text.includes(",") ? namesAt(words, 1, order) : undefined)
  );
}

/**
 * The names in one column: "SMITH, John" or "Mr John Smith". Undefined for longer ones, where only the user knows
 * which words are the surname.
 */
export function splitName(text: string, order: NameOrder = "firstName"): Names | undefined {
  const { name, title } = splitTitle(text.trim());
  const names = splitBareName(withoutRemarks(name), order);
  if (names) return { ...names, ...(title && { title }) };
  // "Kim Sir" is a whole name.
  return splitBareName(withoutRemarks(text), order);
}

/** Common ones that are hardly ever a surname, as `foldText` writes them. */
const FIRST_NAMES = new Set(
  "abigail adam agnes agnieszka aidan aisha alan alfie alison alistair amanda amelia amina amit amy andrea andrew angela anita ann anna anne anthony audrey aylin ayse aysel barbara baris becky ben bernadette beth bethany beverley bob brenda brian bridget burak busra callum carol caroline catherine cathy cecilia ceren charlotte cheryl chloe chris christine christopher ciara claire clare clive colette colin cynthia damian daniel danielle darren dave david debbie deborah debra denise diane dilek dilys divya dominic donna doreen doris dorothy ebru ece edith eileen elaine elena elif ellie elsie emily emine emma emre enes esra esther ethan fatih fatima fatma felicity femi filiz finlay fiona francesca freya furkan gail gamze gareth gary gavin gemma georgia geraldine gill gillian gina gizem glenys gokhan graeme gulsen gwen hakan hamza hannah harriet hatice heather helen henrietta hilary hulya ian imran ingrid irem irene irina isabella isil jack jackie jade jamila jane janet janice jason jean jennifer jenny jeremy jerome jessica jill joan joanna joanne jodie joe john jonathan josephine joshua joyce judith judy julie juliet karen karl kate katherine kathleen katie kevin kieran kirsty krystyna kubra laura lauren leah leanne leon lesley liam linda lisa liz lorna lorraine louise lucy luke lydia magda marcin marek margaret maria marie marta mary matthew maureen maxine megan mehmet melissa mert merve michael michelle mick mike miriam mohamed mohammed moira monika muhammad murat muriel nadia naomi natalie natasha niamh nick nicola nigel nina nora olga olivia omar ozge ozlem pamela parminder patricia paul pauline pavel peter petra phil philip philippa phoebe pinar piotr prakash priya rachael rachel rebecca rhian richard rob robert rohan roisin ronald rosie rupert ruth sally sam samantha sandeep sandra sarah saskia sean selin serife serkan sevgi shabnam sharon sheila shirley sibel siobhan sofia songul sophie stanislaw stella stephen steve steven sue sunita susan susie suzanne sylvia tamara tania tara tariq tess thelma tina tolga tom tomasz tony tracey trevor tristan tugba ursula valentina valerie vanessa vera veronica vicky vijay vikram vivien volkan wanda wendy wiktor william winifred yasemin yasmin yolanda yusuf yvonne zainab zara zehra zeynep zoe zuzanna".split(
    " ",
  ),
);

/**
 * Other common ones, which may be surnames or words, too. Without "Lee", "Kim" and "Ali", with which lists of surnames begin, and
 * without "Grace", as "Lee Grace" may be Grace Lee.
 */
const MORE_FIRST_NAMES = new Set(
  "aaron abbie ahmet aisling alastair albert alec aleksandra alex alexander alexandra alfred alice alicia alina andy angie anka annabel annette annie antonio anya april archie arthur asha ashleigh ayesha barney barry bartosz beatrice bella benjamin bernard beryl bethan betty bev bilal billy blessing bobby brandon bronwen bruce bryan bryony caitlin cameron carl carla carly carrie carys cem ceri cerys charlene charles charlie chelsea christina cindy clara clifford colleen connie connor conor constance cristina dafydd daisy dan danny dawid dawn dean deepak deirdre delia denis deniz dennis derek desmond diana donald dorota doug douglas dylan ed eddie edward eilidh eleanor elizabeth ella ellen elliot elliott eloise emilia eric erin ernest eva evelyn evie ewa ewan fergus finn florence frances frank frankie fraser fred freddie frederick gabriela geoff geoffrey george georgina gerald gerard gerry gethin giles glen glenda glenn gordon graham greg gregory grzegorz gwyneth harold harry harvey hayley hazel helena henry herbert holly howard hugh hugo huseyin iain ifan imogen ines ioana iona iris isabel isabelle isla ismail ivy jacob jacqueline jacqui jake jakub james jamie jan janine jasmine jay jayne jeff jeffrey jenna jess jesse jim jimmy joel jordan joseph josh josie joy julia julian june justin kamil karolina kasia katarzyna kathy katy kay kayleigh keeley keira keith kelly kemal ken kenneth kenny kerry kian kirsten kris krzysztof kyle lawrence leo leonard leslie lewis leyla lily lindsay lindsey lois lola louis lowri lucia lukasz lyn lynda lynn lynne maciej maddie maggie malcolm mandy marcus marilyn marion mark martin martyn mateusz matt maurice max meltem mia millie molly monica morag mustafa nathan neil neville niall nikki noah noel norma norman oliver ollie omer onur oscar owen paige pam pat patrick paula pawel pearl peggy penny percy pete phyllis polly poppy ralph ramazan ray raymond reece reg rhiannon rhys ricky rita robbie robin rod rodney roger roland ron rory rose rosemary ross rowan roy ruby russell ryan sadie samuel sara scott sebastian selim shane shannon shaun shelley sian sid sidney simon simone sinan sonia sophia stan stanley stewart stuart suleyman ted terence teresa terry theo theresa thomas tim timothy toby todd tommy tracy tyler tyrone umut victor victoria vincent violet viv walter warren wayne wes wesley yvette zac zach zachary".split(
    " ",
  ),
);
const USUAL_FIRST_NAMES = new Set([...FIRST_NAMES, ...MORE_FIRST_NAMES]);

/** True for "Mrs Price" and "Tom Evans". Without it, "Baby Room" may be a name, too. */
export function isSurelyName(text: string): boolean {
  const { name, title } = splitTitle(text.trim());
  const words = foldText(name).split(/[\s,]+/u);
  return title !== undefined || words.some((word) => FIRST_NAMES.has(word));
}

/** The order that a name shows by the way it is written. A title is always followed by the first name. */
function writtenOrder(text: string): NameOrder | undefined {
  const { name: written, title } = splitTitle(text.trim());
  const name = withoutRemarks(written);
  const lastName = splitClearName(name)?.lastName;
  if (lastName !== undefined) return name.startsWith(lastName) ? "lastName" : "firstName";
  if (title && !text.trim().startsWith(written)) return "firstName";
  const words = name.split(/\s+/u);
  const particle = words.findIndex((word) => SURNAME_BEGINS.test(word));
  if (particle < 0 || words.length < 3) return undefined;
  return particle === 0 ? "lastName" : "firstName";
}

/** Whether the name begins, and whether it ends, with one of the first names. */
function firstNamesAround(text: string, firstNames: ReadonlySet<string>) {
  const words = foldText(withoutRemarks(splitTitle(text.trim()).name)).split(/\s+/u);
  const [firstName, lastName] = [words[0], words.at(-1)].map((word = "") => firstNames.has(word));
  return { firstName, lastName };
}

/** The order that a common first name tells. "Paul" may be a surname, too, so the others must agree. */
function likelyOrder(text: string, firstNames = FIRST_NAMES): NameOrder | undefined {
  const { firstName: isFirst, lastName: isLast } = firstNamesAround(text, firstNames);
  if (isFirst === isLast) return undefined;
  return isFirst ? "firstName" : "lastName";
}

const orderOf = (name: string) => writtenOrder(name) ?? likelyOrder(name);

/** The order of the others is clear if so many times as many names agree. */
const CLEAR_MAJORITY = 3;

export interface UsualOrder {
  order: NameOrder;
  /** Nearly all the names agree. */
  isClear: boolean;
  /** No name has the other order. */
  isAgreed: boolean;
  /** As many names have the one order as the other. */
  isEven: boolean;
  /**
   * The user has to say the order. Only common first names say that the surname comes first, and in "Suresh Prakash" and
   * "Anil Vijay" they are the surnames. Or hardly any name shows the order.
   */
  isOpen: boolean;
  /** A name that the user is asked about, if the others don't tell its order: "Lee Grace" may be Grace Lee. */
  example: string | undefined;
}

/** True for "Smith J" and "J. van der Berg". They show their own order, but not that of "Ngozi Eze" in the same column. */
export function hasOnlyInitials(name: string): boolean {
  const words = withoutRemarks(splitTitle(name.trim()).name).split(/\s+/u);
  const others = words.filter((word) => !INITIALS.test(word));
  return (
    others.length < words.length && others.filter((word) => !SURNAME_BEGINS.test(word)).length < 2
  );
}

/** True for "Barry Housley" and "James Wood". Behind another name, James may be the surname, so that says nothing by itself. */
function beginWithFirstNames(names: readonly string[]): boolean {
  const orders = names.map((name) => likelyOrder(name, USUAL_FIRST_NAMES));
  const first = orders.filter((order) => order === "firstName").length;
  const last = orders.filter((order) => order === "lastName").length;
  return first > 0 && last * CLEAR_MAJORITY <= first;
}

/** If fewer of the names show an order, the others may have the other one. */
const LEAST_SHOWN = 1 / 4;

/** True if enough names are written in the order, or have a usual first name where it would be. */
function isShownBy(names: readonly string[], order: NameOrder): boolean {
  const shown = names.filter((name) => {
    const written = writtenOrder(name);
    return written ? written === order : firstNamesAround(name, USUAL_FIRST_NAMES)[order];
  });
  return shown.length >= names.length * LEAST_SHOWN;
}

/** The usual order of a column's names. */
export function orderOfNames(names: readonly string[]): UsualOrder {
  const bare = names.filter((name) => /\S\s+\S/u.test(name.trim()) && !name.includes(","));
  const orders = new Map(bare.map((name) => [name, orderOf(name)]));
  const shows = (name: string) => orders.get(name) !== undefined;
  // Whoever writes "AHMED Sara" may have copied her from elsewhere.
  const plain = bare.filter((name) => !/\p{Lu}{3}/u.test(name));
  const telling = plain.some(shows) ? plain : bare;
  const [first, last] = (["firstName", "lastName"] as const).map(
    (order) => telling.filter((name) => orders.get(name) === order).length,
  ) as [number, number];
  const isClear =
    first + last === 0
      ? beginWithFirstNames(bare)
      : first !== last && Math.min(first, last) * CLEAR_MAJORITY <= Math.max(first, last);
  const order = last > first ? "lastName" : "firstName";
  const isWritten = bare.some((name) => writtenOrder(name) === order);
  const isOpen = (order === "lastName" && !isWritten) || !isShownBy(telling, order);
  const unshown = bare.find((name) => !shows(name));
  return {
    order,
    isClear,
    isAgreed: Math.min(first, last) === 0,
    isEven: first === last,
    isOpen,
    example: isOpen ? (unshown ?? bare[0]) : isClear ? undefined : unshown,
  };
}

/** The order of one of them. `told` is what the user said of those that don't show it. */
export function orderAmong(name: string, usual: UsualOrder, told?: NameOrder): NameOrder {
  const likely = likelyOrder(name);
  // "Kate Smith" leaves less doubt than "Oscar Daniel", whatever was said of the others.
  const answered = told && (likely === "firstName" ? likely : told);
  return writtenOrder(name) ?? answered ?? (usual.isEven ? likely : undefined) ?? usual.order;
}

/** True for "Ryan Paul" below "Kate Smith" and "Tom Evans": his first name may be Paul. */
export function isOddAmong(name: string, usual: UsualOrder, told?: NameOrder): boolean {
  const likely = writtenOrder(name) ? undefined : likelyOrder(name);
  const isAnswered = told !== undefined && usual.isAgreed;
  return likely !== undefined && !isAnswered && likely !== (told ?? usual.order);
}

/**
 * For a name that `splitName` leaves alone. Only a guess: the preview has to ask about it. If the user types one of the
 * names, the other is the rest.
 */
export function guessNames(
  text: string,
  typed: Partial<Pick<Names, "firstName" | "lastName">> = {},
  order: NameOrder = "firstName",
): Partial<Names> | undefined {
  const { name: written, title } = splitTitle(text.trim());
  const name = withoutRemarks(written);
  const words = name.split(/\s+/u);
  // The other name is missing, or stands in another column.
  if (words.length === 1) return { [order]: name, ...(title && { title }) };
  if (words.length < 3 || name.includes(",")) return undefined;
  const isFirst = order === "firstName";
  const { firstName: first = "", lastName: last = "" } = typed;
  const [before, after] = isFirst ? [first, last] : [last, first];
  const begins = words.findIndex((word, index) => index > 0 && SURNAME_BEGINS.test(word));
  const guessed = begins > 0 && begins < words.length - 1 ? begins : words.length - 1;
  const at =
    (after && name.endsWith(` ${after}`) && words.length - after.split(/\s+/u).length) ||
    (before && name.startsWith(`${before} `) && before.split(/\s+/u).length) ||
    (isFirst ? guessed : surnameLength(words));
  const names = namesAt(words, at, order);
  return names && { ...names, ...(title && { title }) };
}

type Row = Partial<Record<"firstName" | "lastName" | "title", CellValue>>;

/** Moves a title out of the names: HMRC would get the forename "John Mr". */
export function withTitleApart<Values extends Row>(row: Values): Values {
  const values = { ...row };
  for (const key of ["firstName", "lastName"] as const) {
    const { name, title } = splitTitle(String(row[key] ?? ""));
    if (name) values[key] = withoutRemarks(name) as Values[typeof key];
    if (title) values.title ??= title as Values["title"];
  }
  return values;
}
