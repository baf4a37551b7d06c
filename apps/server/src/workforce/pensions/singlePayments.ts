/**
 * Migrates legacy records that hold a single lump sum or flexible payment to an array, in which a pay run can
 * mark which payroll paid each item.
 */
import { PENSION_LISTS } from "@quorvex/rules/pensions/pensionPayments";
import { Types } from "mongoose";
import { Employees } from "../../records/workforce/employees.ts";

type OlderRecord = { _id: Types.ObjectId } & Record<(typeof PENSION_LISTS)[number], object>;

async function putInList(list: (typeof PENSION_LISTS)[number]): Promise<void> {
  const single = { [list]: { $type: "object" }, [`${list}.0`]: { $exists: false } };
  const employees = await Employees.find(single).select(list).lean<OlderRecord[]>();
  const writes = employees.map(({ _id, [list]: payment }) => {
    // The payment needs an id so that it can be marked as paid.
    const asList = [{ _id: new Types.ObjectId(), ...payment }];
    return Employees.collection.updateOne({ _id, [list]: payment }, { $set: { [list]: asList } });
  });
  await Promise.all(writes);
}

/** Idempotent: records that already have arrays are skipped. */
export async function listSinglePayments(): Promise<void> {
  await Promise.all(PENSION_LISTS.map(putInList));
}
