/*
 * Hands companies from one member, or from nobody, to other members or to candidates who become
 * members in the same go. The user picks a target, then clicks companies to mark them for it;
 * nothing is sent until submit. planMoves sorts the marks into moves between members and members
 * to create, and submit sends them in that order. What succeeds is dropped from the marks, so
 * after a partial failure a second submit retries only the rest.
 */
import { Avatar } from "@quorvex/ui/Avatar";
import { Badge } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormSection } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { ArrowLeftRight, Check } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import {
  createTeam,
  fetchTeams,
  moveCompanies,
  selectTeams,
} from "../../shared/state/slices/teams.ts";
import { PasswordFields } from "./PasswordFields.tsx";
import { SuccessView } from "./SuccessView.tsx";
import {
  candidateName,
  type Credentials,
  formatCompanyType,
  type Member,
  memberName,
  NEW_PREFIX,
  NO_CREDENTIALS,
  planMoves,
} from "./team.ts";
import { texts } from "./texts.ts";
import { useCandidates } from "./useCandidates.ts";

/** Without a `source` it hands out the companies that no member holds. */
export function TeamMoveCompanies({ source, onClose }: { source?: Member; onClose: () => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const members = useAppSelector(selectTeams);
  const { candidates = [] } = useCandidates();
  // Looks the holder up in the store's current members and gives undefined for a company nobody
  // holds.
  const holderOf = (id: string) =>
    members.find((member) => member.companies.some(({ _id }) => _id === id))?._id;
  const { companies: all, notice } = useAllCompanies();
  // Without a source both sides are undefined for unheld companies, so exactly those remain.
  // Because the holder comes from the store, moved companies leave this list once the teams have
  // been fetched again.
  const companies = all.filter(({ _id }) => holderOf(_id) === source?._id);
  const [target, setTarget] = useState("");
  // Maps a company id to its target value. That is a member id, or NEW_PREFIX plus the employee id
  // for a candidate, so one company can have only one target.
  const [assignments, setAssignments] = useState<Record<string, string>>({});
  // Keyed by the employee id without the prefix, and filled only for candidates whose fields were
  // edited.
  const [typed, setTyped] = useState<Partial<Record<string, Credentials>>>({});
  const [isDone, setDone] = useState(false);
  const isChanged = useIsChanged([target, assignments, typed]);
  // Must stay below the hooks above, since React needs the same hooks to run on each render.
  if (isDone) return <SuccessView title={t("teamMoveCompanies.done")} onClose={onClose} />;

  // The prefix tells candidates from existing members within one radio group. The source is left
  // out, as moving a company to its own holder would do nothing.
  const targets = [
    ...members
      .filter(({ _id }) => _id !== source?._id)
      .map((member) => ({
        value: member._id,
        label: memberName(member),
        description: t("myTeam.companyCount", { count: member.companyCount }),
      })),
    ...candidates.map((person) => ({
      value: NEW_PREFIX + person._id,
      label: candidateName(person),
      description: t("teamMoveCompanies.newMember"),
    })),
  ];
  // Expects a target value, so a candidate's id must already carry the prefix. An unknown value
  // gives an empty name.
  const nameOf = (id: string) => targets.find(({ value }) => value === id)?.label ?? "";
  // Takes the id without the prefix. Until the first edit it offers the defaults with the
  // candidate's known email; afterwards the stored entry replaces them completely.
  const credentialsOf = (id: string) =>
    typed[id] ?? {
      ...NO_CREDENTIALS,
      email: candidates.find(({ _id }) => _id === id)?.email ?? "",
    };

  function toggle(id: string): void {
    const { [id]: current, ...others } = assignments;
    // Clicking a company marked for the current target clears the mark, while any other target is
    // replaced. A company marked for A becomes B's when B is selected, and one more click frees
    // it. Without a target even a marked company stays as it is.
    if (target) setAssignments(current === target ? others : { ...others, [id]: target });
    else toast.error(t("teamMoveCompanies.errors.noTarget"));
  }

  // Checks first, then sends the moves, then the creations, then refetches and reports. Nothing is
  // sent while any new member's credentials have a problem.
  async function submit(): Promise<unknown> {
    const { moves, creations, problems } = planMoves(assignments, credentialsOf);
    // Only one kind of problem is reported at a time, in this order, naming everyone it concerns.
    const problem = (["missing", "tooShort", "mismatch"] as const).find(
      (kind) => problems[kind].length > 0,
    );
    if (problem)
      return toast.error(
        t(`teamMoveCompanies.errors.${problem}`, {
          names: problems[problem].map((id) => nameOf(NEW_PREFIX + id)).join(", "),
        }),
      );
    // Counts planned entries, not companies: two moves and one new member make 3, however many
    // companies each holds.
    const total = moves.length + creations.length;
    if (total === 0) return toast.error(t("teamMoveCompanies.errors.noAssignment"));
    let [success, error] = [0, ""];
    // Catches the failure of its request, so the remaining ones still run. parts are the entries
    // that the request covers, and they count as done together.
    async function attempt(
      request: Promise<unknown>,
      parts: { companyIds: string[] }[],
    ): Promise<void> {
      try {
        await request;
        success += parts.length;
        const moved = new Set(parts.flatMap(({ companyIds }) => companyIds));
        // Uses the updater form because several attempts can finish within one submit. The
        // assignments seen by this closure are those from before it began, and filtering them
        // would bring back marks that an earlier attempt had removed.
        setAssignments((held) =>
          Object.fromEntries(Object.entries(held).filter(([id]) => !moved.has(id))),
        );
      } catch (thrown) {
        // Keeps the first error text; later failures do not overwrite it.
        error ||= serverErrorText(thrown, t);
      }
    }
    // All moves travel in one request, so they are counted as succeeding or failing as a whole. A
    // null fromMemberId stands for companies without a holder.
    if (moves.length > 0)
      await attempt(
        dispatch(moveCompanies({ fromMemberId: source?._id ?? null, moves })).unwrap(),
        moves,
      );
    // One at a time, so that the first refusal is the one shown.
    for (const member of creations) await attempt(dispatch(createTeam(member)).unwrap(), [member]);
    // Awaited even after failures, because some requests may have gone through and the company
    // list must show the new holders before the result is reported.
    await dispatch(fetchTeams());
    if (success === total) return setDone(true);
    // If two moves succeed and one creation is refused, the message gives 2 of 3 with the first
    // error. If nothing succeeded, the error stands alone.
    return toast.error(
      success > 0 ? t("teamMoveCompanies.errors.partialSuccess", { success, total, error }) : error,
    );
  }

  return (
    <Dialog
      size="lg"
      icon={ArrowLeftRight}
      title={
        source ? t("teamMoveCompanies.title", { name: memberName(source) }) : t("myTeam.assign")
      }
      description={t(targets.length > 0 ? "teamMoveCompanies.hint" : "createTeamModal.noneText")}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={submit}
      submitLabel={t("myTeam.move")}
    >
      <RadioGroup
        label={t("teamMoveCompanies.target")}
        layout="cards"
        value={target}
        onChange={setTarget}
        options={targets}
      />
      {notice}
      {companies.length === 0 && !notice && (
        <p className="text-muted">{t("teamMoveCompanies.none")}</p>
      )}
      {companies.map(
        ({ _id, companyName = "", companyType, companyNo, utrNumber, companyCity }) => {
          // A marked company stays visibly marked when another target is selected: accented for
          // the current target, sunken for a different one, with a badge naming its own.
          const to = assignments[_id];
          return (
            <button
              key={_id}
              type="button"
              aria-pressed={Boolean(to)}
              onClick={() => toggle(_id)}
              className={cn(
                "flex items-center gap-3 rounded-lg border p-3 text-left hover:border-control",
                to && (to === target ? "border-accent bg-accent-soft" : "bg-sunken"),
              )}
            >
              <Avatar square name={companyName} />
              <span className="min-w-0 flex-1">
                <span className="block font-semibold">{companyName}</span>
                <span className="text-xs text-muted">
                  {[
                    formatCompanyType(companyType),
                    companyNo && `No: ${companyNo}`,
                    utrNumber && `UTR: ${utrNumber}`,
                    companyCity,
                  ]
                    .filter(Boolean)
                    .join(" · ")}
                </span>
              </span>
              {to && (
                <Badge tone="success" icon={Check}>
                  {t("teamMoveCompanies.assignedTo", { name: nameOf(to) })}
                </Badge>
              )}
            </button>
          );
        },
      )}
      {candidates
        .filter(({ _id }) => Object.values(assignments).includes(NEW_PREFIX + _id))
        .map((person) => {
          // A candidate's form appears only while at least one company is marked for them.
          // Clearing the last mark hides it, but what was typed stays stored and returns with the
          // next mark.
          const value = credentialsOf(person._id);
          // Stores the whole set of credentials, so editing just the email also saves the current
          // password fields and the generate choice.
          const change = (next: Credentials) => setTyped({ ...typed, [person._id]: next });
          return (
            <FormSection key={person._id} title={candidateName(person)}>
              <TextInput
                label={t("myTeam.email")}
                value={value.email}
                onChange={(email) => change({ ...value, email })}
              />
              <PasswordFields canGenerate value={value} onChange={change} />
            </FormSection>
          );
        })}
    </Dialog>
  );
}
