/*
 * Sends car and van requests through a running test API and compares the answers with the
 * employee's stored record and the audit log. The API is shared by the tests, while each test gets
 * a new agent and a new employee, so no cars or vans carry over. The helpers build on one another:
 * putCar and putVans go through put, which uses that employee and agent unless told otherwise.
 * Competing requests are simulated by slipping a second save into the first one's reads.
 */
import { digestOf } from "@quorvex/rules/editing/digest";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { Companies } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";

let api: TestApi;
let office: SignedInOwner;
let joan: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  joan = await makeEmployee(office.company, { firstName: "Joan", lastName: "Baker" });
});

const put = (path: string, body: object, id: unknown = joan.id, as: { token: string } = office) =>
  api.call("PUT", `/employees/${String(id)}/${path}`, { token: as.token, body });
/**
 * Without a carId the request adds a car; with one it changes that car.
 */
const putCar = (carBenefits: unknown, carId: unknown = null) =>
  put("car-benefits", { carBenefits, carId });
const putVans = (vans: unknown) => put("company-vans", { vans });

/**
 * Untidy on purpose: blanks, small letters and a number sent as text show what the stored form
 * changes. " ab12 cde " becomes "AB12 CDE", "120" becomes 120 and "d" becomes "D".
 */
const CAR = {
  carID: " ab12 cde ",
  carMake: " Skoda Octavia ",
  carFirstRegd: "2025-03-01",
  carCO2: "120",
  carFuelType: "d",
  carPrice: 28_000,
  carAvailFrom: "2026-04-06",
};
const VAN = { vanID: "Transit", availFrom: "2026-04-06" };

describe("a company car", () => {
  test("is added in its stored form, ignoring submitted FPS flags", async () => {
    const { status, body } = await putCar({ ...CAR, willSended: true, carCashEquiv: 1 });
    expect([status, body.message]).toEqual([200, "Yeni araç eklendi / Car added"]);
    // toEqual refuses extra fields, so this also proves that carCashEquiv was dropped. It does
    // ignore undefined ones, which is why carEngineSize needn't be listed.
    expect(body.data.cars).toEqual([
      {
        _id: expect.any(String),
        status: true,
        carID: "AB12 CDE",
        carMake: "Skoda Octavia",
        carFirstRegd: "2025-03-01",
        carCO2: 120,
        carZeroEmissionsMileage: 0,
        carFuelType: "D",
        carPrice: 28_000,
        carPriceOfAccs: 0,
        carCapitalContribution: 0,
        carPrivateUseContribution: 0,
        carAvailFrom: "2026-04-06",
        carAvailTo: null,
        freeFuelProvided: null,
        freeFuelWithdrawn: null,
        willSended: false,
        amendmentStatus: false,
      },
    ]);
    expect(await Logs.findOne({ "entity.id": joan._id }).lean()).toMatchObject({
      action: "employee.car-benefits.updated",
      entity: { type: "Employee", name: "Joan Baker" },
      meta: { op: "create", carBenefits: [{ carID: "AB12 CDE" }] },
    });
  });

  test("keeps omitted fields, including legacy ones", async () => {
    const { body } = await putCar(CAR);
    const [{ _id: id, ...stored }] = body.data.cars;
    // Written through the driver's collection, since the model's schema would get in the way of a
    // field it doesn't know. The check of olderField below reads the same way.
    const marks = { "benefits.cars.0.willSended": true, "benefits.cars.0.olderField": "x" };
    await Employees.collection.updateOne({ _id: joan._id }, { $set: marks });
    const ended = { status: false, carAvailTo: "2026-10-01" };
    const changed = await putCar(ended, id);
    expect(changed.body.message).toBe("Araç güncellendi / Car updated");
    expect(changed.body.data.cars).toMatchObject([{ ...stored, ...ended, willSended: true }]);
    const raw = await Employees.collection.findOne({ _id: joan._id });
    expect(raw).toMatchObject({ benefits: { cars: [{ olderField: "x" }] } });
  });

  test("is refused with the field and what is wrong with it", async () => {
    const { body } = await putCar(CAR);
    const id = body.data.cars[0]._id;
    // All cases run against the one stored car and none may change it, so their order doesn't
    // matter. "AB12 cde" is a duplicate only once normalised. { status: false } lacks an end date
    // because the stored car has none. An undefined car vanishes from the JSON body. The user's id
    // is well formed but belongs to no car, so it gets past the format check and ends as 404.
    const cases: [unknown, unknown, number, object][] = [
      [{ ...CAR, carID: undefined }, null, 400, { code: "CAR_ID_INVALID", field: "carID" }],
      [{ ...CAR, carID: "AB12 cde" }, null, 400, { code: "CAR_ID_DUPLICATE" }],
      [{ status: false }, id, 400, { code: "CAR_END_DATE_REQUIRED", reason: "required" }],
      [{ carCO2: "" }, id, 400, { code: "CAR_FIELD_INVALID", field: "carCO2" }],
      [{ carFirstRegd: "2026-10-27" }, id, 400, { code: "CAR_DATES_INVALID", reason: "7939" }],
      [undefined, id, 400, { code: "CAR_BAD_INPUT" }],
      [{}, office.user.id, 404, { message: "Güncellenecek araç bulunamadı / Car not found" }],
    ];
    for (const [car, carId, status, answer] of cases) {
      expect(await putCar(car, carId)).toMatchObject({ status, body: answer });
    }
    const stored = await Employees.findById(joan._id).lean();
    expect(stored?.benefits?.cars).toMatchObject([{ status: true, carID: "AB12 CDE" }]);
  });

  test("the sixteenth of a tax year names the year", async () => {
    // Fifteen cars from 6 April 2026 without an end date are still there a year later. The
    // sixteenth starts on 6 April 2027, so 2027 is the first tax year with too many.
    const cars = Array.from({ length: 15 }, (_, number) => ({ ...CAR, carID: `CAR${number}` }));
    await Employees.updateOne({ _id: joan._id }, { benefits: { cars } });
    const { body } = await putCar({ ...CAR, carAvailFrom: "2027-04-06" });
    expect(body).toMatchObject({ code: "CARS_TOO_MANY", reason: "2027" });
    expect(body).not.toHaveProperty("field");
  });

  test("is validated again against cars stored concurrently", async () => {
    const first = await putCar({ ...CAR, carID: "CAR01" });
    const id = first.body.data.cars[0]._id;
    // Bound before the spy is installed, so that the replacement can still reach the real method.
    const findById = Companies.findById.bind(Companies);
    /** The company is read after the employee: in between comes another request. */
    const afterAdding = async (carID: string, request: () => ReturnType<typeof putCar>) => {
      // Replaced for one call only: the request nested inside reads the company too and would
      // otherwise start itself again without end, and the repeated attempt needs the real method.
      const read = vi.spyOn(Companies, "findById").mockImplementationOnce((async (
        companyId: unknown,
      ) => {
        await putCar({ ...CAR, carID });
        return findById(companyId);
      }) as never);
      const answer = await request();
      read.mockRestore();
      return answer;
    };
    // The first attempt fails to save because CAR02 was added meanwhile. The second starts from
    // both cars, so the new price and CAR02 survive.
    const changed = await afterAdding("CAR02", () => putCar({ carPrice: 30_000 }, id));
    expect(changed.body.data.cars).toMatchObject([{ carPrice: 30_000 }, { carID: "CAR02" }]);
    // CAR03 is still free when the first attempt validates it; only the repeated validation can
    // find the duplicate.
    const twice = await afterAdding("CAR03", () => putCar({ ...CAR, carID: "CAR03" }));
    expect(twice.body.code).toBe("CAR_ID_DUPLICATE");
  });
});

describe("company vans", () => {
  test("are not replaced by somebody who hasn't seen the latest list", async () => {
    const read = async () => {
      const { token } = office;
      const { body } = await api.call("GET", `/employees/${joan.id}`, { token });
      return (body as { data: { employee: { companyVans?: object[] } } }).data.employee.companyVans;
    };
    // By default the digest is that of an empty list, as seen by somebody who loaded the page
    // before any van was stored.
    const save = (vans: object[], loaded: object[] = []) =>
      put("company-vans", { vans, loadedDigest: digestOf(loaded) });
    const [mine, theirs] = [VAN, { ...VAN, vanID: "Vito" }];
    expect((await save([theirs])).status).toBe(200);
    expect(await save([mine])).toMatchObject({
      status: 409,
      body: { code: "CHANGED_MEANWHILE", message: expect.stringContaining("/ Somebody") },
    });
    // Their own save again, because its answer was lost.
    expect((await save([theirs])).status).toBe(200);
    // With the digest of the latest list the same person may now replace it.
    expect((await save([mine, theirs], await read())).status).toBe(200);
    // putVans sends no digest, so this replaces both vans unchecked.
    expect((await putVans([mine])).status).toBe(200);
    expect(await read()).toMatchObject([VAN]);
  });

  test("are replaced as a whole, in their stored form", async () => {
    // Forty characters, with a blank on either side when sent. Trimming comes before cutting, so
    // 35 characters of the text itself remain; the other way round, the leading blank would use up
    // one of them.
    const long = "A van with a name of forty characters...";
    const sent = { ...VAN, vanID: ` ${long} `, privateUseContribution: -10, mileage: 5 };
    const { status, body } = await putVans([sent, { ...VAN, privateUseContribution: "abc" }]);
    expect(status).toBe(200);
    expect(body.data.companyVans).toEqual([
      {
        status: true,
        vanID: long.slice(0, 35),
        zeroEmission: false,
        availFrom: "2026-04-06",
        availTo: null,
        privateUseContribution: 0,
        fuelProvided: null,
        fuelWithdrawn: null,
      },
      expect.objectContaining({ vanID: "Transit", privateUseContribution: 0 }),
    ]);
    // An empty list is a valid request that removes all vans.
    expect((await putVans([])).body.data).toEqual({ companyVans: [] });
  });

  test("are stored all or nothing", async () => {
    await putVans([VAN]);
    const ended = { ...VAN, status: false };
    // In the first case only the middle van is wrong, yet neither of its neighbours may be stored.
    // Twenty-one vans are one more than allowed, and a single van outside a list is refused like a
    // missing one.
    const cases: [unknown, string][] = [
      [[VAN, ended, VAN], "VANS_END_DATE_REQUIRED"],
      [[{ ...VAN, availTo: "06/04/2027" }], "VANS_BAD_DATE"],
      [[{ ...VAN, availTo: { day: 6 } }], "VANS_BAD_DATE"],
      [Array.from({ length: 21 }, () => VAN), "VANS_BAD_INPUT"],
      [VAN, "VANS_BAD_INPUT"],
      [undefined, "VANS_BAD_INPUT"],
    ];
    for (const [vans, code] of cases) {
      expect(await putVans(vans)).toMatchObject({ status: 400, body: { code } });
    }
    // Still the one van from the start of the test, so no refused list got through in part.
    expect((await Employees.findById(joan._id).lean())?.companyVans).toHaveLength(1);
    // Exactly twenty are accepted, even though they are all alike: unlike a carID, a vanID may
    // occur twice.
    expect((await putVans(Array.from({ length: 20 }, () => VAN))).status).toBe(200);
  });
});

test("both need an active employee of an active company that the caller may use", async () => {
  const stranger = await signedIn("agent");
  const gone = await makeEmployee(office.company, { status: "inactive" });
  const badId = { status: 400, body: { code: "INVALID_ID" } };
  for (const path of ["car-benefits", "company-vans"]) {
    // The empty body would be refused as well, so these statuses show that access, employee and id
    // are checked before the body.
    expect((await put(path, {}, joan.id, stranger)).status).toBe(403);
    expect((await put(path, {}, gone.id)).status).toBe(404);
    expect(await put(path, {}, "me")).toMatchObject(badId);
  }
});
