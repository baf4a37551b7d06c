import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { ninoHmac } from "../../platform/mobileNino.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { Employees } from "./employees.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

const ADA = {
  companyId: new Types.ObjectId(),
  firstName: "Ada",
  lastName: "Byron",
  dateOfBirth: new Date("1990-12-10"),
};
const stored = (id: unknown) => Employees.findById(id).select("+ninoHmac").lean().orFail();

test("the student loan plan follows the loan, unless the fields weren't loaded", async () => {
  const { _id: id } = await Employees.create({ ...ADA, studentLoan: "yes", studentLoanPlan: "" });
  expect((await stored(id)).studentLoanPlan).toBe("");

  await Employees.updateOne({ _id: id }, { studentLoanPlan: "02" });
  const partly = await Employees.findById(id).select("firstName dateOfBirth lastName").orFail();
  partly.firstName = "Augusta";
  await partly.save();
  expect(await stored(id)).toMatchObject({ firstName: "Augusta", studentLoanPlan: "02" });

  const whole = await Employees.findById(id).orFail();
  whole.studentLoan = "no";
  await whole.save();
  expect((await stored(id)).studentLoanPlan).toBe("");

  const never = await Employees.create(ADA);
  expect(await stored(never._id)).not.toHaveProperty("studentLoanPlan");
});

test("the NI number's hash is updated by every kind of write", async () => {
  const { _id: id } = await Employees.create({ ...ADA, nicNumber: "AB123456C" });
  expect((await stored(id)).ninoHmac).toBe(ninoHmac("ab 12 34 56 c"));

  await Employees.updateOne(
    { _id: id },
    { $set: { nicNumber: "AB123456D" }, $unset: { ninoHmac: "" } },
  );
  expect((await stored(id)).ninoHmac).toBe(ninoHmac("AB123456D"));

  await Employees.findOneAndUpdate({ _id: id }, { nicNumber: "" });
  expect(await stored(id)).not.toHaveProperty("ninoHmac");

  // Without a key the hash can't be computed, so it is left unchanged.
  await Employees.updateOne({ _id: id }, { nicNumber: "AB123456C" });
  loadTestSettings({ MOBILE_HMAC_KEY: "" });
  const record = await Employees.findById(id).orFail();
  record.nicNumber = "";
  await record.save();
  loadTestSettings();
  expect((await stored(id)).ninoHmac).toBe(ninoHmac("AB123456C"));
});

test("an address belongs to one record; any number may have none", async () => {
  await Employees.create([{ ...ADA }, { ...ADA }, { ...ADA, email: "Ada@example.org" }]);
  await expect(Employees.create({ ...ADA, email: "Ada@example.org" })).rejects.toMatchObject({
    code: 11_000,
    keyPattern: { email: 1 },
  });
});

test("a non-individual needs no date of birth, a person does", async () => {
  const { dateOfBirth: _none, ...rest } = ADA;
  await expect(Employees.create(rest)).rejects.toThrow("dateOfBirth");
  await Employees.create({ ...rest, paymentToANonIndividual: true });
});
