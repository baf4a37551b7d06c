/** What payslip sharing needs of protected links. They live in a later folder, so the process passes them in. */
import type { Employee } from "@quorvex/contracts/employee";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { Refused } from "../../platform/requests/refused.ts";
import type { StoredPayroll } from "../runFrame.ts";

export const CHANNELS = ["whatsapp", "copyLink", "email"] as const;
export type Channel = (typeof CHANNELS)[number];

/** A payslip that the caller may share. */
export interface PayslipTarget {
  resource: StoredPayroll;
  /** The account that owns the company. */
  agentId: AnyId;
  company: { _id: AnyId };
  employee: Pick<Employee, "firstName" | "lastName">;
}

export interface ShareLinks {
  loadShareTarget(wanted: {
    kind: "payslip";
    resourceId: string;
    userId: string;
  }): Promise<PayslipTarget | Refused>;
  /** Throws a `CodedError` with the status and message for the response. */
  createLinkFor(
    target: PayslipTarget,
    how: { channel: Channel | null; createdBy: string },
  ): Promise<{ url: string; link: { _id: AnyId } }>;
  /** Returns the number of active links revoked. */
  revokeForResource(of: { kind: "payslip"; resourceId: string; agentId: AnyId }): Promise<number>;
}
