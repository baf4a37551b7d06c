import type { AccountLink } from "@quorvex/contracts/api/mobile/me";
import { expect, test } from "vitest";
import { TRANSLATORS } from "../../i18n/translate";
import { choiceLabel } from "./roleLabels";

const OLD = {
  firstName: "Ann",
  start: "2024-01-08T00:00:00.000Z",
  end: "2026-06-30T00:00:00.000Z",
};
const NEW = { firstName: "ANN ", start: "2026-10-01T00:00:00.000Z", end: null };

test.each([
  ["hired again", [NEW, OLD], ["Since Oct 2026", "Until Jun 2026", "Owner"]],
  ["parent and child", [NEW, { ...OLD, firstName: "Tom" }], ["ANN ", "Tom", "Owner"]],
  ["one job", [OLD], ["Employee", "Owner"]],
  ["unreadable", [null, NEW], ["Employee", "ANN ", "Owner"]],
])("%s", (_case, jobs, labels) => {
  const links = jobs.map((employee, index) => ({ linkId: `${index}`, kind: "employee", employee }));
  const roles = [
    ...links.map(({ linkId }) => ({ linkId, kind: "employee" as const })),
    { linkId: "owner", kind: "employer" as const, role: "owner" as const },
  ];
  const shown = roles.map((role) =>
    choiceLabel(role, roles, links as AccountLink[], TRANSLATORS.en),
  );
  expect(shown).toEqual(labels);
});
