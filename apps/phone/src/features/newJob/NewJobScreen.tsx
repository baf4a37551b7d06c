/*
 * Lets the account holder add a newly found job by confirming a date of birth and, if the record
 * asks for it, a National Insurance number. NewJobScreen takes the offered record from useNewJob
 * and shows ConfirmJob for it, or else an error, a spinner or an empty state. ConfirmJob sends the
 * answers and reports its progress through onAdding, which holds the screen on the job being sent
 * even if the list changes meanwhile. A success goes straight to goHome; a lost answer counts as a
 * success once a loaded list no longer has the job.
 */
import type { DiscoveredItem } from "@quorvex/contracts/phoneAccess";
import { ukToday } from "@quorvex/rules/calendar/days";
import { type ReactNode, useEffect, useState } from "react";
import { errorOf } from "../../api/apiError";
import { confirmDiscovered } from "../../api/links";
import { getMe } from "../../api/me";
import { AppText } from "../../components/AppText";
import { BottomActions } from "../../components/BottomActions";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { DateField } from "../../components/DateField";
import { EmptyState } from "../../components/EmptyState";
import { ErrorState } from "../../components/ErrorState";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { HeroSurface } from "../../components/HeroSurface";
import { IconTile } from "../../components/IconTile";
import { Note } from "../../components/Note";
import { Screen } from "../../components/Screen";
import { Spinner } from "../../components/Spinner";
import { Column, Row } from "../../components/Stack";
import { useDraft } from "../../hooks/useDraft";
import { useReopensAfterLock } from "../../hooks/useKept";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { formatDate, formatNino } from "../../lib/format";
import { companyInitials } from "../../lib/initials";
import { goBack, resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { invalidate, joinFetch } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { isLocked } from "../../session/lock";
import { switchTo } from "../../session/nav";
import { DISCOVERED_KEY, useNewJob } from "./useNewJob";

function Frame({ action, children }: { action?: ReactNode; children: ReactNode }) {
  const t = useT();
  return (
    <Screen background="bg" statusBar="light" keyboard>
      <HeroSurface title={t("payslips.newJobTitle")} onBack={goBack}>
        {children}
      </HeroSurface>
      {action && <BottomActions>{action}</BottomActions>}
    </Screen>
  );
}

function CompanyCard({ candidate: { companyName, startMonth } }: { candidate: DiscoveredItem }) {
  const t = useT();
  // A startMonth of "2025-04" becomes "2025-04-15": the middle of the month, so a time zone shift
  // of a day can't change the month shown. A missing startMonth is passed on as it is, and the
  // footnote is left out if the text comes back empty.
  const month = formatDate(startMonth && `${startMonth}-15`, { day: undefined, month: "long" });
  return (
    <Card lift>
      <Row gap={12}>
        <IconTile text={companyInitials(companyName)} />
        <Column fill gap={2}>
          <AppText variant="bodyBold" wrapsWhenLarge lines={1}>
            {companyName}
          </AppText>
          {month !== "" && <Footnote>{t("payslips.startsMonth", { month })}</Footnote>}
        </Column>
      </Row>
    </Card>
  );
}

function Refusal({ error }: { error: unknown }) {
  const t = useT();
  const { status, code, remaining } = errorOf(error);
  const codes = { MOBILE_INVITE_ANSWER_WRONG: t("payslips.detailsNoMatch") };
  const triesLeft =
    remaining === 1 ? t("payslips.lastTry") : t("payslips.triesLeft", { n: remaining ?? 0 });
  // The count is shown just for a wrong answer that came with one. The 0 that stands in for a
  // missing count in triesLeft is therefore never displayed.
  const hasTries = code === "MOBILE_INVITE_ANSWER_WRONG" && remaining !== undefined;
  return (
    <Note
      tone="rose"
      icon="alert"
      title={status === 423 ? t("payslips.tooManyTries") : errorText(error, t, codes)}
      text={hasTries ? triesLeft : undefined}
    />
  );
}

/**
 * ConfirmJob keeps its draft under this key and goHome forgets it by the same key, so the two have
 * to agree.
 */
const keyOf = ({ candidateId }: DiscoveredItem): string => `job:${candidateId}`;

/** Opens the new job. Its link has to be in the account's view first, or the home opens the one from before. */
async function goHome(added: DiscoveredItem): Promise<void> {
  // Both cached answers date from before the job was added.
  invalidate("me");
  invalidate(DISCOVERED_KEY);
  forgetKept(keyOf(added));
  // A failed read gives null, which ends at the plain employee home below instead of an error: the
  // job has been added either way.
  const me = await joinFetch("me", getMe).catch(() => null);
  // The lock may have closed during the wait, and then nothing may navigate.
  if (isLocked()) return;
  // The newest comes first.
  const job = me?.links.find(({ kind }) => kind === "employee");
  if (job) switchTo("employee", job.linkId);
  else resetTo(PATHS.employee);
}

/** "unknown": the answer was lost. */
type Adding = "sending" | "unknown" | null;

interface ConfirmJobProps {
  candidate: DiscoveredItem;
  onAdding: (state: Adding) => void;
}

function ConfirmJob({ candidate, onAdding }: ConfirmJobProps) {
  const t = useT();
  const key = keyOf(candidate);
  // With the candidate's id in the key, answers typed for one job don't turn up in the form of
  // another.
  const { values, set, isDirty } = useDraft(key, { dob: null as string | null, nino: "" });
  const { dob, nino } = values;
  useReopensAfterLock(isDirty);
  const { run, isBusy, failure, clearFailure } = useWrite();
  const asksNino = candidate.needs.includes("nino");

  function add(): void {
    // The number goes out without its spaces, "AB 12 34 56 C" as "AB123456C", and is left out
    // altogether if the record doesn't ask for it. The empty date is there for the type: the
    // button stays disabled until a date is chosen.
    const answers = { dob: dob ?? "", ...(asksNino && { nino: nino.replace(/\s/gu, "") }) };
    // Reported before the request starts, so the screen is already held on this job if the list is
    // read again meanwhile. A success reports nothing more, which keeps this form up until goHome
    // has navigated.
    onAdding("sending");
    run({
      send: () => confirmDiscovered(candidate.candidateId, answers),
      onDone: () => goHome(candidate),
      // A plain refusal lets go of the job, and the screen follows the list again. A lost answer
      // keeps hold of it, since the job may have been added.
      onFailed: (error) => onAdding(errorOf(error).isLost ? "unknown" : null),
    });
  }

  const action = (
    <>
      {/* Above the fields, it would be out of sight while the keyboard is open, and each further press costs a try. */}
      {failure !== null && <Refusal error={failure} />}
      <Button
        label={t("payslips.addToCompanies")}
        disabled={!dob || (asksNino && !nino)}
        busy={isBusy}
        onPress={add}
      />
    </>
  );
  return (
    <Frame action={action}>
      <CompanyCard candidate={candidate} />
      <AppText color="text2" center>
        {t("payslips.confirmTwoDetails")}
      </AppText>
      <DateField
        kind="dob"
        maximumDate={ukToday()}
        label={t("payslips.dob")}
        value={dob}
        onChange={(day) => {
          // The refusal was about the old answers, so it goes as soon as one of them is edited.
          clearFailure();
          set("dob")(day);
        }}
      />
      {asksNino && (
        <Field
          label={t("payslips.niNumber")}
          autoCapitalize="characters"
          autoCorrect={false}
          value={nino}
          onChangeText={(text) => {
            clearFailure();
            set("nino")(formatNino(text));
          }}
        />
      )}
      <Button variant="soft" label={t("payslips.notMe")} onPress={goBack} />
    </Frame>
  );
}

export function NewJobScreen() {
  const t = useT();
  const { candidate: offered, data, error, refetch } = useNewJob();
  const [sent, setSent] = useState<{ job: DiscoveredItem; state: Adding }>();
  // The list is read again before a lost answer is noticed, and a job that was added has left it by then.
  const isListed = data?.items.some(({ candidateId }) => candidateId === sent?.job.candidateId);
  // Compared with false on purpose: isListed is undefined until a list has loaded, and a missing
  // list proves nothing about the job.
  const added = sent?.state === "unknown" && isListed === false ? sent.job : null;
  // The dependency is the job object itself, so further renders with the same job don't go home a
  // second time.
  useEffect(() => {
    if (added) void goHome(added);
  }, [added]);
  // While an attempt is under way or its outcome is unknown, the sent job wins over the list's
  // first one. Otherwise a new read could swap the form for another job's.
  const candidate = sent?.state ? sent.job : offered;
  if (error) {
    return (
      <Frame>
        <ErrorState message={errorText(error, t)} onRetry={() => void refetch()} />
      </Frame>
    );
  }
  if (candidate)
    return (
      <ConfirmJob
        key={candidate.candidateId}
        candidate={candidate}
        onAdding={(state) => setSent({ job: candidate, state })}
      />
    );
  return (
    <Frame>
      {data ? (
        <EmptyState
          icon="building"
          title={t("payslips.noNewJobTitle")}
          text={t("payslips.noNewJobBody")}
        />
      ) : (
        <Spinner />
      )}
    </Frame>
  );
}
