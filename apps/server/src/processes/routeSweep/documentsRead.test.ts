/*
 * Runs the shared check of how many documents and long texts the main API's routes read. The
 * exceptions are keyed by route name, each with the reason why its reading stays acceptable. A new
 * exception needs such a reason, as the text is all that tells a maintainer what limits the
 * amount.
 */
import { sweepDocumentsRead } from "../../../test/sweep/documentsRead.ts";
import { mainTarget } from "../../../test/sweep/mainTarget.ts";

const SHORT_REASONS = "a transfer's reasons and notes have at most 500 characters";
/**
 * Shared by the four dashboard routes below that need this count.
 */
const HEAD_COUNT = "counts the account's employees by company and pay frequency";

sweepDocumentsRead(mainTarget, {
  small: "another account",
  readsWholeSets: {
    "logs.ofTeamMember": "an account has few team members",
    "dashboard.summary": HEAD_COUNT,
    "dashboard.hmrcDates": HEAD_COUNT,
    "dashboard.pendingPayrolls": HEAD_COUNT,
    "dashboard.paydays": HEAD_COUNT,
    "logs.stats": "counts the account's whole history by kind",
    "pensionContributions.dashboard": "sums one company's tax year",
    "hmrcPayments.list": "sums one company's tax year",
    "companyTransfers.list": "an account has few open transfers",
    "companyTransfers.preflight": "asked once for a transfer, of everything that moves or stays",
  },
  readsTexts: {
    "companyTransfers.list": SHORT_REASONS,
    "companyTransfers.summary": SHORT_REASONS,
    "employees.forPayRun": "a benefit's description has at most 2,000 characters",
  },
  lookUps: ["auth.", "employees.create", "companyTransfers.claim", "team.addMember"],
});
