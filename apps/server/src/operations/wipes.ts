/** The three scripts that delete one class of records. Each is a dry run unless `--confirm` is given. */
import { type mongo, Types } from "mongoose";
import { isRecordId } from "../platform/database/recordId.ts";
import { type Args, connect, databaseUri, printError, type Script, Stop } from "./script.ts";

/**
 * The option names are also the field names in the records, so a parsed filter goes to MongoDB as
 * it is.
 */
type ScopeOption = "company" | "employee" | "category";
/**
 * An empty filter matches every record.
 */
type Filter = Partial<Record<ScopeOption, Types.ObjectId | string>>;

interface WipeRun {
  db: mongo.Db;
  filter: Filter;
  confirm: boolean;
  say: (line: string) => void;
}

/**
 * What sets one wipe apart from another; `wipeScript` adds the argument check, the connection and
 * the scope lines.
 */
interface Wipe {
  prefix: string;
  scopeOptions: readonly ScopeOption[];
  /** How the scope is described when no option narrows it. */
  everything: string;
  /**
   * Printed without the prefix, since it leaves the script as a `Stop`.
   */
  missingUri: string;
  /**
   * Called in a dry run too, so each implementation has to look at `confirm` before it deletes.
   */
  wipe(run: WipeRun): Promise<void>;
}

/** Strict, because a misspelt or empty option that was ignored would widen the wipe to every record. */
function filterOf(args: Args, allowed: readonly ScopeOption[]): Filter {
  const filter: Filter = {};
  for (const arg of args.filter((one) => one !== "--confirm")) {
    // The equals sign is part of the match, so `--company` followed by a space and an id is
    // refused as unknown.
    const option = allowed.find((name) => arg.startsWith(`--${name}=`));
    if (!option) throw new Error(`unknown argument: ${arg}`);
    if (option in filter) throw new Error(`--${option}= is given twice`);
    // Cut at the first equals sign, so a category may contain others: `--category=a=b` gives
    // `a=b`.
    const value = arg.slice(arg.indexOf("=") + 1);
    if (!value) throw new Error(`--${option}= has no value`);
    const isId = option !== "category";
    if (isId && !isRecordId(value)) throw new Error(`--${option}= is not a record id`);
    // The driver converts nothing, and an id left as a string would match no stored ObjectId.
    filter[option] = isId ? new Types.ObjectId(value) : value;
  }
  return filter;
}

/**
 * Gives `company=` and the id's hex digits, a form that suits both the scope lines and the options
 * of an offered command.
 */
const scopesOf = (filter: Filter): string[] =>
  Object.entries(filter).map(([option, value]) => `${option}=${String(value)}`);

/**
 * Builds a script around one wipe. The arguments are parsed before the environment is read or a
 * connection is opened, so a mistake in them stops the run early, with the prefixed message and
 * exit code 1.
 */
function wipeScript(definition: Wipe): Script {
  const { prefix, scopeOptions, everything, missingUri } = definition;
  const say = (line: string): void => console.log(`${prefix} ${line}`);
  return {
    async run(args) {
      const filter = filterOf(args, scopeOptions);
      const uri = databaseUri.fromWorkingDirectory();
      if (!uri) throw new Stop(missingUri, 1);
      const db = await connect(uri);
      say("MongoDB bağlandı.");
      const scopes = scopesOf(filter);
      // With no option given, the one line printed says that everything is in scope.
      for (const scope of scopes.length > 0 ? scopes : [everything]) say(`Scope: ${scope}`);
      await definition.wipe({ db, filter, confirm: args.includes("--confirm"), say });
      return 0;
    },
    onError: printError(`${prefix} HATA:`, 1),
  };
}

/** The last step of the wipes that have one collection. */
async function deleteRecords(
  { db, filter, confirm, say }: WipeRun,
  records: { collection: string; count: number; label: string; hint: string },
): Promise<void> {
  // This comes before the check for an empty count, so a dry run that finds nothing still prints
  // its hint.
  if (!confirm) {
    say("⚠️  DRY-RUN — hiçbir şey silinmedi.");
    say(records.hint);
  } else if (records.count === 0) {
    say("Silinecek kayıt yok.");
  } else {
    // The number reported is the delete's own, as records may have come or gone since the count.
    const { deletedCount } = await db.collection(records.collection).deleteMany(filter);
    say(`✅ ${deletedCount} ${records.label} kaydı silindi.`);
  }
}

const NO_URI_IN_FILE = "MONGODB_URI .env dosyasında bulunamadı.";

export const wipePayrolls = wipeScript({
  prefix: "[wipe-payrolls]",
  scopeOptions: ["company"],
  everything: "TÜM ŞİRKETLER (filter yok)",
  missingUri: NO_URI_IN_FILE,
  async wipe({ db, filter, confirm, say }) {
    const [payrolls, runs] = [db.collection("payrolls"), db.collection("payrollbatches")];
    // Used before and after the deletion with the same filter, so the two reports can be compared.
    const countBoth = () =>
      Promise.all([payrolls.countDocuments(filter), runs.countDocuments(filter)]);
    // Pads labels to 24 characters to line the numbers up: `Payroll kayıtları:` has 18 and gets
    // six spaces.
    const sayCount = (label: string, count: number): void => say(`${label.padEnd(24)}${count}`);

    const [payrollCount, runCount] = await countBoth();
    say("--- MEVCUT DURUM ---");
    sayCount("Payroll kayıtları:", payrollCount);
    sayCount("PayrollBatch kayıtları:", runCount);
    sayCount("Toplam silinecek:", payrollCount + runCount);
    if (!confirm) {
      // The offered command keeps this run's scope: copying it must never delete more than was counted.
      const scope = scopesOf(filter)
        .map((option) => ` --${option}`)
        .join("");
      say("⚠️  DRY-RUN modunda çalıştırıldı. Hiçbir şey silinmedi.");
      say(`Gerçekten silmek için: scripts/wipe-payrolls${scope} --confirm`);
      return;
    }

    say("--- SİLME BAŞLIYOR ---");
    // The deletes run one after another, and a failure in this one leaves the batches alone.
    say(`Payroll: ${(await payrolls.deleteMany(filter)).deletedCount} kayıt silindi.`);
    say(`PayrollBatch: ${(await runs.deleteMany(filter)).deletedCount} kayıt silindi.`);
    // Copies of discarded payrolls, for runs that are being made again.
    await db.collection("keptpayruns").deleteMany(filter);
    const [payrollsLeft, runsLeft] = await countBoth();
    say("--- SONUÇ ---");
    sayCount("Payroll kalan:", payrollsLeft);
    sayCount("PayrollBatch kalan:", runsLeft);
    say("✅ Temizlik tamamlandı.");
  },
});

/**
 * A benefit joined with its employee. `person` is an array because `$lookup` yields one, and it is
 * empty when no employee has the id.
 */
interface BenefitRow {
  category: string;
  amount: number;
  paymentFrequency: string;
  periodPay?: number | null;
  isActive: boolean;
  person: { firstName?: string; lastName?: string }[];
}

/**
 * Only the first joined person is used, and a missing name shows as a question mark. An unmatched
 * row might read `- ? ? | cat: gym | amount: 25 weekly | periodPay: - | active: true`.
 */
function benefitLine({ person: [person], ...benefit }: BenefitRow): string {
  const columns = [
    `${person?.firstName ?? "?"} ${person?.lastName ?? "?"}`,
    `cat: ${benefit.category}`,
    `amount: ${benefit.amount} ${benefit.paymentFrequency}`,
    `periodPay: ${benefit.periodPay ?? "-"}`,
    `active: ${benefit.isActive}`,
  ];
  return `  - ${columns.join(" | ")}`;
}

export const wipeEmployeeBenefits = wipeScript({
  prefix: "[wipe-benefits]",
  scopeOptions: ["employee", "category"],
  everything: "TÜM benefit kayıtları",
  missingUri: NO_URI_IN_FILE,
  async wipe(run) {
    const collection = "employeebenefits";
    const benefits = run.db.collection(collection);
    const count = await benefits.countDocuments(run.filter);
    run.say(`--- ETKILENECEK KAYITLAR (${count}) ---`);
    const rows = benefits.aggregate<BenefitRow>([
      { $match: run.filter },
      { $lookup: { from: "employees", localField: "employee", foreignField: "_id", as: "person" } },
    ]);
    // Rows are printed as the cursor delivers them, in a confirmed run too, so the output lists
    // the records before they are deleted.
    for await (const row of rows) console.log(benefitLine(row));
    const hint = "Silmek için: --confirm ekle";
    await deleteRecords(run, { collection, count, label: "benefit", hint });
  },
});

export const wipePensionContributions = wipeScript({
  prefix: "[wipe-pension]",
  scopeOptions: ["employee", "company"],
  everything: "TÜM PensionContribution kayıtları",
  missingUri: "MONGODB_URI yok.",
  async wipe(run) {
    const collection = "pensioncontributions";
    // Grouping by null folds all the matches into one row with their count and sum. With no
    // matches there is no row, and `next` gives null.
    const totals = await run.db
      .collection(collection)
      .aggregate<{ count: number; paid: number }>([
        { $match: run.filter },
        { $group: { _id: null, count: { $sum: 1 }, paid: { $sum: "$paymentDetails.paidAmount" } } },
      ])
      .next();
    // Stands in for the absent row, so an empty scope reports zeros and `deleteRecords` finds
    // nothing to do.
    const { count = 0, paid = 0 } = totals ?? {};
    run.say(`Toplam kayıt: ${count}`);
    // Rounded to two decimals, because sums of fractions drift: 0.1 + 0.2 would otherwise print as
    // 0.30000000000000004.
    run.say(`Toplam paidAmount (YTD'yi etkileyen): ${Math.round(paid * 100) / 100}`);
    const hint = "Silmek için --confirm ekle.";
    await deleteRecords(run, { collection, count, label: "PensionContribution", hint });
  },
});
