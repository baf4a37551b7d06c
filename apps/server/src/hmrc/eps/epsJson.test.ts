/*
 * Checks which parts of the EPS JSON appear for which company, agent and content, and in what
 * form. Each case goes through one helper, which merges its own fields over an agent's client
 * company in tax month 7 of 2026-27. A part that doesn't apply must be an absent key, not an empty
 * group.
 */
import type { EpsContent } from "@quorvex/contracts/eps";
import { expect, test } from "vitest";
import { createEPSJSON, type EpsJsonSources } from "./epsJson.ts";

const COMPANY = {
  companyType: "private_limited",
  registryType: "agent",
  payeReference1: "123/a246",
  accountOfficeReference: "123pa 00012345",
  utrNumber: "2234567890",
};

/**
 * Later spreads win, so a case can replace the company or the year as well as add an agent.
 */
function json(eps: Partial<EpsContent>, sources: Partial<EpsJsonSources> = {}) {
  return createEPSJSON({ company: COMPANY, y: 2026, eps: { taxMonth: 7, ...eps }, ...sources });
}

test("only an agent's company has an agent block, whose contact needs a name that HMRC accepts", () => {
  const agent = {
    title: "Mr" as const,
    firstName: "Şule Ann",
    lastName: "O’Neil",
    agentName: "Owner & Co",
  };
  expect(json({}, { agent }).agent).toEqual({
    company: "Owner & Co",
    address: { lines: [], country: "GB" },
    contact: {
      name: { title: "Mr", forename: "Sule", surname: "O'Neil" },
      email: { address: "" },
      telephone: { number: "" },
    },
  });
  expect(json({}, { agent: { ...agent, lastName: "中" } }).agent?.contact.name).toBeNull();
  // Without an agent's data the sender is still Agent, from the company's registry type, but the
  // block is gone. The references come out split and normalised: 123/a246 gives 123 and A246.
  expect(json({})).toEqual({
    taxYear: "26-27",
    sender: "Agent",
    employerData: {
      taxOfficeNumber: "123",
      taxOfficeReference: "A246",
      accountsOfficeReference: "123PA00012345",
      COTAXRef: "2234567890",
    },
  });
  // The utrNumber is still in this company, yet a partnership's must not be sent as COTAXRef.
  const employer = { ...COMPANY, registryType: "employer", companyType: "partnership" };
  expect(json({}, { agent, company: employer })).toMatchObject({
    sender: "Employer",
    employerData: expect.not.objectContaining({ COTAXRef: expect.anything() }),
  });
});

test("state aid is for those who claim the allowance, up to 2025-26", () => {
  const sectors = { deMinimis: { Agri: true } } as const;
  const aidOf = (eps: Partial<EpsContent>, y: number) => json(eps, { y }).deMinimis;
  expect(aidOf({ empAllce: "yes", ...sectors }, 2025)).toEqual({ Agri: true });
  // Each case changes one condition of the accepted one: no claim, no sector, a year too late.
  expect([
    aidOf({ empAllce: "no", ...sectors }, 2025),
    aidOf({ empAllce: "yes", deMinimis: {} }, 2025),
    aidOf({ empAllce: "yes", ...sectors }, 2026),
  ]).toEqual([undefined, undefined, undefined]);
});

test("the recoverable group is present for a recovery or a CIS amount, even of 0", () => {
  const nothing = { recovered: {}, compensation: {}, included: [] };
  expect(json({ recoverable: nothing })).not.toHaveProperty("recoverable");
  expect(json({ cisSuffered: 0 }).recoverable).toEqual({
    taxMonth: 7,
    recovered: {},
    compensation: {},
    cisSuffered: 0,
  });
});
