import type { Employee } from "@quorvex/contracts/employee";
import { Document, type Types } from "mongoose";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";

/** An employee as a plain object, as `lean()` reads it. */
export type StoredEmployee = Employee & { _id: Types.ObjectId };

export type ClientEmployee = Omit<StoredEmployee, "password" | "ninoHmac" | "runLock">;

/** The only form in which an employee's record leaves the server: without its hashes and its lock's token. */
export function employeeToClient(record: EmployeeRecord | StoredEmployee): ClientEmployee {
  const stored: StoredEmployee = record instanceof Document ? record.toObject() : record;
  const { password: _password, ninoHmac: _ninoHmac, runLock: _runLock, ...client } = stored;
  return client;
}
