/** The three scripts that write the built-in module records. Unlike the start-up seed, they overwrite. */
import { isDeepStrictEqual } from "node:util";
import mongoose, { type mongo } from "mongoose";
import {
  BUILT_IN_MODULES,
  MODULE_TEXT,
  type ModuleText,
} from "../accounts/modules/moduleCatalogue.ts";
import { messageOf } from "../platform/log.ts";
import { Modules } from "../records/accounts/modules.ts";
import { maskCredentials } from "./connectionString.ts";
import {
  connect,
  databaseUri,
  printError,
  printMode,
  requireDatabaseUri,
  type Script,
  Stop,
} from "./script.ts";

type Seed = (typeof SEEDS)[number];

/**
 * Every seed makes its module visible to administrators and inactive for new users. As these
 * fields belong to the seed, a different value set by an operator is reset on the next run.
 */
const SEEDS = BUILT_IN_MODULES.map((module) => ({
  ...module,
  adminVisible: true,
  defaultActiveForNewUsers: false,
}));

/** A record that already holds the seed is not written, so that its `updatedAt` stays. */
async function writeSeed(seed: Seed) {
  const stored = await Modules.findOne({ key: seed.key }).lean();
  // Laying the seed over the stored record changes nothing only if each seed field is already
  // there with the same value. Extra stored fields such as `_id` and `updatedAt` don't count as a
  // difference. With `adminVisible: false` stored, the overlay gives true, so the record is
  // written.
  const isCurrent = stored && isDeepStrictEqual({ ...stored, ...seed }, stored);
  if (isCurrent) return { _id: stored._id, outcome: "unchanged" } as const;
  // The upsert covers a missing record, and `$set` leaves fields outside the seed alone.
  // `returnDocument: "after"` is needed for the `_id` of a record that has just been created.
  const { _id } = await Modules.findOneAndUpdate(
    { key: seed.key },
    { $set: seed },
    { upsert: true, returnDocument: "after" },
  )
    .lean<{ _id: mongoose.Types.ObjectId }>()
    .orFail();
  // Judged from the read before the write: no stored record means "created".
  return { _id, outcome: stored ? "updated" : "created" } as const;
}

export const seedModulesScript: Script = {
  async run() {
    const uri = databaseUri.fromServerFolder();
    if (!uri) throw new Stop("❌ MONGODB_URI environment variable tanımlı değil", 1);
    console.log(`🔧 [seed] MONGODB_URI (masked): ${maskCredentials(uri)}`);
    const db = await connect(uri);
    console.log("✅ MongoDB bağlantısı başarılı");
    console.log(`🔧 [seed] Bağlanılan DB: ${db.databaseName}`);
    console.log(`🔧 [seed] Bağlanılan Host: ${mongoose.connection.host}`);
    console.log(`🔧 [seed] Module collection adı: ${Modules.collection.name}`);

    let failures = 0;
    // The `files` module is left to seedFilesModule. Each remaining seed has its own try block, so
    // one rejected record is counted and reported while the loop goes on, and a single failure is
    // enough for exit code 1.
    for (const seed of SEEDS.filter(({ key }) => key !== "files")) {
      try {
        const { _id } = await writeSeed(seed);
        console.log(`✅ Modül seed edildi: ${seed.key} (${_id.toHexString()})`);
      } catch (error) {
        console.error(`❌ Modül seed hatası (${seed.key}): ${messageOf(error)}`);
        failures += 1;
      }
    }
    if (failures > 0) return 1;
    await mongoose.disconnect();
    console.log("✅ Seed tamamlandı, bağlantı kapatıldı");
    return 0;
  },
  onError: printError("❌ Seed script hatası:", 1),
};

/**
 * The keys are the outcomes of writeSeed, which picks the message by indexing. A new outcome there
 * needs a text here.
 */
const FILES_OUTCOMES = {
  created: "✓ Files modülü eklendi (yeni)",
  updated: "✓ Files modülü güncellendi",
  unchanged: "= Files modülü zaten güncel",
};

export const seedFilesModule: Script = {
  async run() {
    // The search can come up empty if the catalogue changes, so that case throws before a
    // connection is opened.
    const seed = SEEDS.find(({ key }) => key === "files");
    if (!seed) throw new Error("the catalogue has no files module");
    const db = await connect(databaseUri.fromServerFolder());
    console.log(`✓ MongoDB bağlandı: ${db.databaseName}`);
    console.log(FILES_OUTCOMES[(await writeSeed(seed)).outcome]);
    return 0;
  },
  onError: printError("✗ HATA:", 1),
};

/**
 * This is the driver's own collection and not the Mongoose model, so no timestamps are added
 * automatically; setEnglish sets `updatedAt` itself.
 */
type StoredModules = mongo.Collection<Partial<ModuleText> & { key: string; updatedAt?: Date }>;

/** Returns true if the record's texts differ from `english`. */
async function setEnglish(
  modules: StoredModules,
  key: string,
  english: ModuleText,
  apply: boolean,
) {
  const record = await modules.findOne({ key });
  if (!record) {
    console.log(`${key}: no record — skipped`);
    return false;
  }
  // A missing description counts as empty text and missing features as an empty list, both for the
  // comparison and in the printed old values.
  const { _id, name, description = "", features = [] } = record;
  const old: Record<string, unknown> = { name, description, features };
  // Compares field by field and keeps only what differs. A record named "Notlar" whose other texts
  // already match gets a change of `name` alone.
  const differing = Object.entries(english).filter(
    ([field, text]) => !isDeepStrictEqual(old[field], text),
  );
  if (differing.length === 0) {
    console.log(`${key}: already English — no change`);
    return false;
  }
  const changes = Object.fromEntries(differing);
  console.log(`${key} (${_id.toHexString()}): ${Object.keys(changes).join(", ")}`);
  console.log(`  old: ${JSON.stringify(old)}\n  new: ${JSON.stringify(changes)}`);
  // Only the write depends on `apply`. The printed changes and the returned true are the same in a
  // trial run, which is how the caller can count what it would update.
  if (apply) await modules.updateOne({ _id }, { $set: { ...changes, updatedAt: new Date() } });
  return true;
}

export const setEnglishModuleTexts: Script = {
  async run(args) {
    // Without --apply the script only reports: it goes through the same records and prints the
    // same differences.
    const apply = args.includes("--apply");
    const db = await connect(requireDatabaseUri());
    printMode(apply, db);
    const modules: StoredModules = db.collection("modules");
    let changed = 0;
    for (const [key, english] of Object.entries(MODULE_TEXT)) {
      if (await setEnglish(modules, key, english, apply)) changed += 1;
    }
    // Lists the modules that have no English text in the catalogue, so that the operator sees
    // which names were left as they are.
    const others = await modules
      .find({ key: { $nin: Object.keys(MODULE_TEXT) } })
      .map(({ key, name }) => `${key} "${name}"`)
      .toArray();
    if (others.length > 0) console.log(`Other modules (not changed): ${others.join(", ")}`);
    console.log(`${apply ? "Updated" : "Would update"}: ${changed} record(s).`);
    return 0;
  },
  onError: printError("Script error:", 2),
};
