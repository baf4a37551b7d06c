/** The life of a tax-year document: draft, active, archived. Nothing is ever deleted. */
import { CONFIG_STATUS, type ConfigStatus } from "@quorvex/contracts/api/admin/taxYears";
import type { QueryFilter, Types, UpdateQuery } from "mongoose";
import { TaxYearConfigs, type TaxYearDocument } from "../../records/admin/taxYearConfigs.ts";
import { alignActiveYear } from "../../hmrc/govtalk/yearVersions.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { ratesOf } from "./rateFields.ts";
import type { Changes } from "./taxYearRules.ts";

const { DRAFT, ACTIVE, ARCHIVED } = CONFIG_STATUS;

const configNotFound = () => ApiError.notFound("Tax year config not found", "CONFIG_NOT_FOUND");
const alreadyActive = () => ApiError.conflict("Config is already active", "ALREADY_ACTIVE");

/**
 * Gives an active document the versions of its year's FPS schema: with others, no pay run of the year could be sent.
 * The preview names them beforehand.
 */
async function settled(written: TaxYearDocument): Promise<TaxYearDocument> {
  const aligned = written.status === ACTIVE ? await alignActiveYear(written.taxYear) : null;
  return aligned?.after ?? written;
}

function writeIf(
  filter: QueryFilter<TaxYearDocument>,
  change: UpdateQuery<TaxYearDocument>,
  refusal: () => ApiError,
): Promise<TaxYearDocument> {
  return TaxYearConfigs.findOneAndUpdate(filter, change, { returnDocument: "after" })
    .lean()
    .orFail(refusal);
}

export function list(filter: {
  status?: ConfigStatus;
  taxYear?: string;
}): Promise<TaxYearDocument[]> {
  return TaxYearConfigs.find(filter).sort({ taxYear: -1, updatedAt: -1 }).lean();
}

export function getById(id: string): Promise<TaxYearDocument> {
  return TaxYearConfigs.findById(id).lean().orFail(configNotFound);
}

export async function create(fields: Changes, adminId: Types.ObjectId): Promise<TaxYearDocument> {
  const draft = await TaxYearConfigs.create({ ...fields, createdBy: adminId, updatedBy: adminId });
  return draft.toObject();
}

/** The active document is edited in place: the payroll uses the change without a new publish. */
export async function update(id: string, changes: Changes, adminId: Types.ObjectId) {
  const before = await getById(id);
  const after = await writeIf(
    { _id: id, status: { $ne: ARCHIVED } },
    { $set: { ...changes, updatedBy: adminId } },
    () => ApiError.conflict("Cannot edit an archived config", "ARCHIVED"),
  );
  return { before, after: await settled(after) };
}

/** Two writes. If another publish wins between them, the unique index refuses the second. */
export async function publish(id: string, adminId: Types.ObjectId): Promise<TaxYearDocument> {
  const { _id, taxYear, status } = await getById(id);
  if (status === ACTIVE) throw alreadyActive();
  await TaxYearConfigs.updateMany(
    { taxYear, status: ACTIVE, _id: { $ne: _id } },
    { status: ARCHIVED },
  );
  const published = await writeIf(
    { _id, status: { $ne: ACTIVE } },
    {
      $set: { status: ACTIVE, publishedBy: adminId, publishedAt: new Date() },
      $inc: { version: 1 },
    },
    alreadyActive,
  );
  return settled(published);
}

export async function cloneFrom(
  sourceYear: string,
  newYear: string,
  adminId: Types.ObjectId,
): Promise<TaxYearDocument> {
  // In alphabetical order the statuses are active, archived, draft.
  const source = await TaxYearConfigs.findOne({ taxYear: sourceYear })
    .sort({ status: 1, updatedAt: -1 })
    .lean()
    .orFail(() => ApiError.notFound(`Source tax year ${sourceYear} not found`, "SOURCE_NOT_FOUND"));
  if (await TaxYearConfigs.exists({ taxYear: newYear, status: DRAFT })) {
    throw ApiError.conflict(`A draft for ${newYear} already exists`, "DRAFT_EXISTS");
  }
  return create(
    { ...ratesOf(source), taxYear: newYear, note: `Cloned from ${sourceYear}` },
    adminId,
  );
}

export function archive(id: string, adminId: Types.ObjectId): Promise<TaxYearDocument> {
  return writeIf({ _id: id }, { status: ARCHIVED, updatedBy: adminId }, configNotFound);
}
