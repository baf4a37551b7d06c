/**
 * Older records hold one lump sum or flexible payment where there is a list now. A pay run notes in the list which
 * payroll has paid what, and couldn't do so in them.
 */
import { PENSION_LISTS } from "@quorvex/rules/pensions/pensionPayments";
import { Types } from "mongoose";
import { Employees } from "../../records/workforce/employees.ts";

type OlderRecord = { _id: Types.ObjectId } & Record<(typeof PENSION_LISTS)[number], object>;

async function putInList(list: (typeof PENSION_LISTS)[number]): Promise<void> {
  const single = { [list]: { $type: "object" }, [`${list}.0`]: { $exists: false } };
  const employees = await Employees.find(single).select(list).lean<OlderRecord[]>();
  const writes = employees.map(({ _id, [list]: payment }) => {
    // By its id the payment is known to be paid.
    const asList = [{ _id: new Types.ObjectId(), ...payment }];
    return Employees.collection.updateOne({ _id, [list]: payment }, { $set: { [list]: asList } });
  });
  await Promise.all(writes);
}

/** Records that have lists stay as they are. */
export async function listSinglePayments(): Promise<void> {
  await Promise.all(PENSION_LISTS.map(putInList));
}
