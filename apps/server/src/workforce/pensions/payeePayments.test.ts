/*
 * Runs the two payment routes of a pension payee against a test API and a real collection,
 * checking both the answers and what is stored. Each test gets a new owner and a new payee, so the
 * lists start empty and positions such as 0 are predictable. Most requests go through one helper
 * that picks the path by list name, which lets the same cases run for lump sums and flexible
 * payments. States that the routes can't produce, such as a payment taken by a payroll or an older
 * record's single payment, are written straight to the database.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
let pia: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  pia = await makeEmployee(office.company, { pensionPayee: true });
});

type List = "trivialCommutationPayments" | "flexiblePensionPayments";
/**
 * The satisfies clause makes a list without a path a type error, while the literal path names are
 * kept.
 */
const PATHS = {
  trivialCommutationPayments: "trivial-commutation-payments",
  flexiblePensionPayments: "flexible-pension-payments",
} as const satisfies Record<List, string>;
const LUMP_SUM = { type: "A", amount: 1000, pensionStatus: "uncrystallised" };
const FLEXIBLE = { type: "flexiblyAccessingPensionRights", taxablePayment: "300.10" };
/**
 * One acceptable payment for each list, so that the parametrised tests can look theirs up by name.
 */
const VALID = { trivialCommutationPayments: LUMP_SUM, flexiblePensionPayments: FLEXIBLE } as const;

/**
 * The default for the caller is evaluated at each call, so it is the owner that beforeEach has
 * just signed in and not one from an earlier test.
 */
const put = (list: List, body: object, as: { token: string } = office) =>
  api.call("PUT", `/employees/${pia.id}/${PATHS[list]}`, { token: as.token, body });
const lumpSums = (body: object) => put("trivialCommutationPayments", body);
const stored = () => Employees.findById(pia._id).lean<Employee>().orFail();

describe("adding", () => {
  test("a lump sum with its tax-free part, waiting for the next payroll", async () => {
    // The phrase has 26 characters, so five of them make 130, which is more than the 100 that are
    // stored.
    const name = "A scheme with a long name ".repeat(5);
    // The amount is sent as text to show that it is parsed. The values of isSended and status are
    // the opposite of what a new payment gets, and must be ignored.
    const record = { ...LUMP_SUM, amount: "1234", schemeName: name, isSended: true, status: false };
    const { status, body } = await lumpSums({ record });
    expect([status, body._id]).toEqual([200, pia.id]);
    // The comparison is exact, so a field that slipped in from the request would fail it. All of
    // the 1234 is uncrystallised, and a quarter of it is tax-free: 308.5.
    expect(body.trivialCommutationPayments).toEqual([
      {
        _id: expect.any(String),
        status: true,
        isSended: false,
        payrollId: null,
        reportDate: null,
        createdAt: expect.any(String),
        schemeName: name.slice(0, 100),
        type: "A",
        amount: 1234,
        pensionStatus: "uncrystallised",
        uncrystallisedAmount: null,
        taxFreeAmount: 308.5,
      },
    ]);
    // Only 1000 of the 2000 is uncrystallised here, so the tax-free part is a quarter of 1000,
    // which is 250, and not 500.
    const mixed = { type: "B", amount: 2000, pensionStatus: "mixed", uncrystallisedAmount: 1000 };
    const both = await lumpSums({ record: mixed });
    expect(both.body.trivialCommutationPayments[1]).toMatchObject({ ...mixed, taxFreeAmount: 250 });
    // Sorted by _id, the first entry belongs to the first addition. Its list holds just the 1234,
    // because it was logged before the second payment was added.
    const [added] = await Logs.find({ "entity.id": pia._id }).sort({ _id: 1 }).lean();
    expect(added).toMatchObject({
      action: "employee.trivial-commutation-payments.updated",
      meta: { trivialCommutationPayments: [{ amount: 1234 }] },
    });
  });

  test("a flexible payment with both of its parts", async () => {
    // The text "300.10" is stored as the number 300.1, and the part that wasn't sent is stored as
    // 0.
    const { body } = await put("flexiblePensionPayments", { record: FLEXIBLE });
    expect(body.flexiblePensionPayments).toMatchObject([
      { type: FLEXIBLE.type, taxablePayment: 300.1, nontaxablePayment: 0, payrollId: null },
    ]);
  });

  test("stores nothing that is refused", async () => {
    const surplus = { type: "definedBenefitSurplus", taxablePayment: 1, nontaxablePayment: 1 };
    // A missing record is read as one without answers, so it fails on its type like the unknown
    // type "D".
    for (const [list, record, code] of [
      ["trivialCommutationPayments", { ...LUMP_SUM, type: "D" }, "TCP_TYPE_INVALID"],
      ["trivialCommutationPayments", { ...LUMP_SUM, amount: 1000.5 }, "TCP_AMOUNT_INVALID"],
      ["trivialCommutationPayments", undefined, "TCP_TYPE_INVALID"],
      ["flexiblePensionPayments", surplus, "FLEX_DB_SURPLUS_NONTAX"],
    ] as const) {
      expect(await put(list, { record })).toMatchObject({
        status: 400,
        body: { code, message: expect.any(String), messageEn: expect.any(String) },
      });
    }
    // This has to follow the loop. Somebody who is no payee is refused before the payment is read,
    // which would hide the codes expected above.
    await Employees.updateOne({ _id: pia._id }, { pensionPayee: false });
    expect((await lumpSums({ record: LUMP_SUM })).body.code).toBe("PENSION_PAYEE_REQUIRED");
    expect((await stored()).trivialCommutationPayments).toEqual([]);
  });
});

describe.each(["trivialCommutationPayments", "flexiblePensionPayments"] as const)(
  "deleting from %s",
  (list) => {
    const code = list === "trivialCommutationPayments" ? "TCP_LOCKED" : "FLEX_LOCKED";
    let id: string;
    // The payment is added through the route, so the id is one that a client would have received.
    beforeEach(async () => {
      id = (await put(list, { record: VALID[list] })).body[list][0]._id;
    });
    // Changes the only payment in place by its position: for lump sums, payrollId becomes
    // "trivialCommutationPayments.0.payrollId". It stands in for what a pay run or an HMRC
    // response would write.
    const mark = (fields: object) =>
      Employees.updateOne(
        { _id: pia._id },
        {
          $set: Object.fromEntries(
            Object.entries(fields).map(([name, value]) => [`${list}.0.${name}`, value]),
          ),
        },
      );

    test("works while it is unpaid, even if the person is no longer a pension payee", async () => {
      // Being a payee is a condition for adding but not for deleting. Otherwise a payment left
      // over from before could no longer be removed.
      await Employees.updateOne({ _id: pia._id }, { pensionPayee: false });
      // The id is inside the record here and in itemId below; both forms mean deletion. The other
      // fields of the record are ignored.
      const { body } = await put(list, { record: { ...VALID[list], id } });
      expect(body).toMatchObject({ success: true, [list]: [] });
      expect([body.message, body.messageEn]).toEqual([
        expect.stringContaining("silindi"),
        expect.stringContaining("deleted"),
      ]);
      expect(await put(list, { itemId: id })).toMatchObject({
        status: 404,
        body: { code: "RECORD_NOT_FOUND", messageEn: "Record to delete not found" },
      });
    });

    test("is refused once a payroll has it or HMRC knows it", async () => {
      // The second state sets payrollId back to null, so that isSended alone has to cause the
      // refusal.
      for (const state of [
        { payrollId: new Types.ObjectId() },
        { payrollId: null, isSended: true },
      ]) {
        await mark(state);
        expect(await put(list, { itemId: id })).toMatchObject({ status: 409, body: { code } });
      }
      expect((await stored())[list]).toHaveLength(1);
    });
  },
);

test("a pay run that takes a record just before its deletion keeps it", async () => {
  const { body } = await lumpSums({ record: LUMP_SUM });
  const [{ _id: id }] = body.trivialCommutationPayments;
  const payrollId = new Types.ObjectId();
  // The real method is taken before the spy replaces it, since the mock needs it to carry out the
  // update.
  const findOneAndUpdate = Employees.findOneAndUpdate.bind(Employees);
  // Only the next call is replaced, so a repeated attempt would meet the real method. An object
  // with exec is enough, because the code calls nothing else on the result.
  const deletion = vi.spyOn(Employees, "findOneAndUpdate").mockImplementationOnce(((
    ...change: Parameters<typeof findOneAndUpdate>
  ) => ({
    exec: async () => {
      const link = { "trivialCommutationPayments.0.payrollId": payrollId };
      // The payroll takes the payment after the handler has found it free and before the deletion
      // runs. The deletion then matches nothing, and the next attempt sees a locked payment, hence
      // the 409.
      await Employees.updateOne({ _id: pia._id }, link);
      return findOneAndUpdate(...change).exec();
    },
  })) as never);
  expect(await lumpSums({ itemId: id })).toMatchObject({
    status: 409,
    body: { code: "TCP_LOCKED" },
  });
  deletion.mockRestore();
  expect((await stored()).trivialCommutationPayments).toMatchObject([{ payrollId }]);
});

test.each(["trivialCommutationPayments", "flexiblePensionPayments"] as const)(
  "a single payment that an older record has in place of %s counts as a list of one",
  async (list) => {
    const { body } = await put(list, { record: VALID[list] });
    const [{ _id: id }] = body[list];
    // Replaces the list by its first payment. The driver's collection is used because the model
    // would cast a single value back to an array.
    const asOlderRecord = async () => {
      const [single] = (await stored())[list] ?? [];
      await Employees.collection.updateOne({ _id: pia._id }, { $set: { [list]: single } });
    };
    await asOlderRecord();
    const added = await put(list, { record: VALID[list] });
    // The old payment keeps its id and its place, so it was turned into a list and not overwritten
    // by the new one.
    expect(added.body[list]).toMatchObject([{ _id: id }, { type: VALID[list].type }]);
    // The list has two payments by now. Only the first, whose id is known, is kept, so deleting it
    // has to leave an empty list.
    await asOlderRecord();
    expect((await put(list, { itemId: id })).body).toMatchObject({ success: true, [list]: [] });
  },
);

test("payments that are added at the same time are all there", async () => {
  // Loading the list and saving it as a whole would let one request overwrite another's payment.
  // All five survive because each addition is a push in the database.
  await Promise.all(Array.from({ length: 5 }, () => lumpSums({ record: LUMP_SUM })));
  expect((await stored()).trivialCommutationPayments).toHaveLength(5);
});

test("requires access to the company", async () => {
  // Signed in separately, so this agent is valid but has no access to the first one's company.
  const stranger = await signedIn("agent");
  const answer = await put("flexiblePensionPayments", { record: FLEXIBLE }, stranger);
  expect(answer.status).toBe(403);
});
