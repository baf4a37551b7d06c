/*
 * Walks through three steps to add a team member: choose an employee, choose companies, set the
 * password. One Dialog serves all steps, and its submit either moves to the next step or, on the
 * last, creates the member. The choices live in this component rather than in the steps, so going
 * back loses nothing. After success the team list is fetched again and the dialog closes.
 */
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Stepper } from "@quorvex/ui/Stepper";
import { toast } from "@quorvex/ui/toast.ts";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { UserPlus } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { BackButton } from "../../shared/components/BackButton.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { createTeam, fetchTeams } from "../../shared/state/slices/teams.ts";
import { PasswordFields } from "./PasswordFields.tsx";
import { candidateName, newMember, NO_CREDENTIALS, passwordProblem } from "./team.ts";
import { texts } from "./texts.ts";
import { useCandidates } from "./useCandidates.ts";

export function CreateTeamModal({ onClose }: { onClose: () => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // The first step passes candidates, error and reload to DataView, so a failed load can be
  // retried without closing the dialog.
  const { candidates, error, reload } = useCandidates();
  const { companies, notice } = useAllCompanies();
  const navigate = useNavigate();
  // Needed only when there are no candidates: the empty state then links to the staff page of this
  // company. Without an owner company the link is left out.
  const ownFirm = companies.find(({ owner }) => owner);
  // Runs from 0 to 2. Submit raises it only below 2, and the back button that lowers it is shown
  // only above 0.
  const [step, setStep] = useState(0);
  const [employeeId, setEmployeeId] = useState("");
  const [companyIds, setCompanyIds] = useState<string[]>([]);
  const [credentials, setCredentials] = useState(NO_CREDENTIALS);
  const isChanged = useIsChanged([employeeId, companyIds, credentials]);
  // Derived from the chosen employee instead of being stored, so it follows a changed choice. It
  // is empty until someone is chosen, and people without an email are disabled in the list.
  const email = candidates?.find(({ _id }) => _id === employeeId)?.email ?? "";
  // One condition per step, picked by the step index. With step 1 and two companies ticked, the
  // second entry is true and the button is enabled; with none ticked it is disabled.
  const isValid = [email !== "", companyIds.length > 0, !passwordProblem(credentials)][step];

  const create = useAction(async () => {
    // The email is laid over the credentials because the password step never writes it to the
    // credentials state. A refusal throws at unwrap, so the toast, the refetch and the closing are
    // skipped and the entries stay.
    await dispatch(
      createTeam(newMember(employeeId, { ...credentials, email }, companyIds)),
    ).unwrap();
    toast.success(t("createTeamModal.added"));
    // Other members may have lost companies to the new one.
    void dispatch(fetchTeams());
    // The refetch above is not awaited, so the dialog closes without waiting for the new list.
    onClose();
  });

  // Each step's content is mounted only while its index is current. In the company step a tick
  // appends the id and clearing it filters the id out. Companies that already have a team stay
  // selectable and only carry a hint, as choosing one can take it from another member.
  return (
    <Dialog
      title={t("createTeamModal.title")}
      icon={UserPlus}
      step={step}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => (step < 2 ? setStep(step + 1) : create.attempt())}
      toolbar={
        <Stepper
          label={t("createTeamModal.title")}
          steps={t("createTeamModal.steps")}
          current={step}
        />
      }
      footer={
        <>
          {step > 0 ? <BackButton onClick={() => setStep(step - 1)} /> : <DialogCancel />}
          <Button type="submit" variant="primary" disabled={!isValid}>
            {t(step < 2 ? "common.next" : "createTeamModal.create")}
          </Button>
        </>
      }
    >
      {step === 0 && (
        <DataView
          data={candidates}
          error={serverErrorText(error, t)}
          onRetry={reload}
          empty={
            <EmptyState
              compact
              icon={UserPlus}
              title={t("createTeamModal.none")}
              description={t("createTeamModal.noneText")}
              action={
                ownFirm && (
                  <Button onClick={() => void navigate(`/employees/${ownFirm._id}`)}>
                    {t("createTeamModal.openStaff")}
                  </Button>
                )
              }
            />
          }
        >
          {(people) => (
            <RadioGroup
              label={t("createTeamModal.who")}
              layout="cards"
              value={employeeId}
              onChange={setEmployeeId}
              options={people.map((person) => ({
                value: person._id,
                label: candidateName(person),
                description: person.email || t("createTeamModal.employeeNoEmail"),
                disabled: !person.email,
              }))}
            />
          )}
        </DataView>
      )}
      {step === 1 && notice}
      {step === 1 &&
        companies.map(({ _id, companyName = "", teamID }) => (
          <Checkbox
            key={_id}
            label={companyName}
            hint={teamID && t("createTeamModal.taken")}
            checked={companyIds.includes(_id)}
            onChange={(isOn) =>
              setCompanyIds(isOn ? [...companyIds, _id] : companyIds.filter((id) => id !== _id))
            }
          />
        ))}
      {step === 2 && (
        <>
          <p>{t("createTeamModal.signsIn", { email })}</p>
          <PasswordFields canGenerate value={credentials} onChange={setCredentials} />
        </>
      )}
    </Dialog>
  );
}
