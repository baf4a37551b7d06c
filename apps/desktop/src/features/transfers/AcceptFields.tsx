import type { AcceptTransferInput } from "@quorvex/contracts/api/companyTransfers";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { useState } from "react";
import { teamsAPI } from "../../shared/api/services/account.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

const NOBODY = "none";

/** The new agent's declaration and choice of team member. A member who is no longer active is dropped. */
export function useAcceptance(enabled = true) {
  const [isDeclared, setDeclared] = useState(false);
  const [chosenId, setChosenId] = useState<string>(NOBODY);
  const { data = [] } = useLoad(async () => (await teamsAPI.list()).data, [], { enabled });
  const members = data.filter(({ status }) => status === "active");
  const teamId = members.find(({ _id }) => _id === chosenId)?._id ?? null;
  const body: AcceptTransferInput = { hmrcAuthorisedDeclared: isDeclared, teamId };
  const isChanged = isDeclared || chosenId !== NOBODY;
  return { body, members, setDeclared, setChosenId, isChanged };
}

export function AcceptFields({
  body,
  members,
  setDeclared,
  setChosenId,
}: ReturnType<typeof useAcceptance>) {
  const t = useT(texts);
  const options = [
    { value: NOBODY, label: t("companyTransfer.nobody") },
    ...members.map(({ _id, employee, email = "" }) => ({
      value: _id,
      label: fullName(employee) || email,
    })),
  ];
  return (
    <>
      {members.length > 0 && (
        <CustomSelect
          label={t("companyTransfer.member")}
          value={body.teamId ?? NOBODY}
          options={options}
          onChange={setChosenId}
        />
      )}
      <Checkbox
        label={t("companyTransfer.declaration")}
        checked={body.hmrcAuthorisedDeclared}
        onChange={setDeclared}
      />
    </>
  );
}
