import { sweepDocumentsRead } from "../../../test/sweep/documentsRead.ts";
import { mainTarget } from "../../../test/sweep/mainTarget.ts";

sweepDocumentsRead(mainTarget, {
  small: "another account",
  readsWholeSets: {
    "logs.ofTeamMember": "an account has few team members",
    "companyTransfers.list": "an account has few open transfers",
    "companyTransfers.preflight": "asked once for a transfer, of everything that moves or stays",
  },
  lookUps: ["auth.", "employees.create", "companyTransfers.claim", "team.addMember"],
});
