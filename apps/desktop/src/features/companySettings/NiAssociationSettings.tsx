/*
 * Lets the account owner tick the companies associated with this one for National Insurance, and
 * shows everybody else the number of linked companies. The view from useSetting holds linked
 * companies and candidates, and the choice is the list of ticked ids. SettingCard passes the view
 * on, and canEdit decides between ownerForm and LinkedCount. Ticks change the unsaved list, and a
 * save sends the whole list rather than single changes.
 */
import type { Json } from "@quorvex/contracts/api/route";
import type { NiAssociationView } from "@quorvex/contracts/niAggregation";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { Scroller } from "@quorvex/ui/Scroller";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { OwnerOnlyNote, SettingCard, SettingForm } from "./SettingCard.tsx";
import { texts } from "./texts.ts";
import { useSetting } from "./useSetting.ts";

type View = Json<NiAssociationView>;

const CHECK_POINTS = ["q1", "q2", "q3", "q4", "q5", "q6"] as const;

const linkedIds = (view: View) => view.linked.map(({ _id }) => _id);
/**
 * Makes two id lists comparable whatever their order: ["b", "a"] and ["a", "b"] both give "a,b".
 * Ticking a box off and on again moves its id to the end, which must not count as a change.
 * toSorted copies, so the list passed in keeps its order.
 */
const asSet = (ids: string[]) => ids.toSorted().join();

export function NiAssociationSettings({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const setting = useSetting<View, string[]>({
    subject: companyId,
    load: () => companiesAPI.getNiAssociation(companyId),
    save: (ids) => companiesAPI.saveNiAssociation(companyId, ids),
    choiceOf: linkedIds,
    // Carries the user's ticks over to a newer stored list without undoing links that appeared
    // there. With loaded [a, b], chosen [b, c] and stored [a, b, d], a is dropped because the user
    // unticked it, b stays, d stays because the user never saw it linked, and c is added: [b, d,
    // c].
    mergeChoice: (chosen, loaded, stored) => {
      const before = linkedIds(loaded);
      const kept = linkedIds(stored).filter((id) => chosen.includes(id) || !before.includes(id));
      // An id the user added may already be in the stored list as well, and the Set keeps it from
      // appearing twice.
      return [...new Set([...kept, ...chosen.filter((id) => !before.includes(id))])];
    },
    messages: {
      loadFailed: t("niAssociation.loadFailed"),
      saveFailed: t("niAssociation.saveFailed"),
      saved: t("niAssociation.saved"),
    },
    toastsFailure: true,
  });

  function ownerForm(view: View) {
    // Linked companies and candidates are sorted together, so a company keeps its place when its
    // link changes. A missing name sorts as an empty string, which puts it first, and its checkbox
    // is labelled with NO_VALUE.
    const companies = [...view.linked, ...view.candidates].toSorted((a, b) =>
      (a.companyName ?? "").localeCompare(b.companyName ?? ""),
    );
    // With nothing to tick there is no form at all, so no save button either.
    if (companies.length === 0)
      return <p className="text-muted">{t("niAssociation.noOtherCompanies")}</p>;
    const chosen = setting.choiceIn(view);
    return (
      <SettingForm
        canEdit
        ownerOnly=""
        error={setting.saveError}
        isChanged={asSet(chosen) !== asSet(linkedIds(view))}
        saveLabel={t("niAssociation.save")}
        onSave={() => setting.save(chosen)}
      >
        <Scroller className="max-h-52 rounded-lg border">
          <fieldset
            aria-label={t("niAssociation.companies")}
            className="grid gap-2.5 p-3 sm:grid-cols-2"
          >
            {companies.map(({ _id, companyName }) => (
              <Checkbox
                key={_id}
                label={companyName || NO_VALUE}
                checked={chosen.includes(_id)}
                disabled={setting.saving}
                onChange={(ticked) =>
                  setting.choose(ticked ? [...chosen, _id] : chosen.filter((id) => id !== _id))
                }
              />
            ))}
          </fieldset>
        </Scroller>
        <Guidance />
      </SettingForm>
    );
  }

  return (
    <SettingCard
      title={t("niAssociation.title")}
      description={t("niAssociation.description")}
      setting={setting}
    >
      {(view) => (view.canEdit ? ownerForm(view) : <LinkedCount count={view.linkedCount} />)}
    </SettingCard>
  );
}

/**
 * The reader's version relies on linkedCount alone and names no company. A count of 0 gets its own
 * sentence instead of the text with a number.
 */
function LinkedCount({ count }: { count: number }) {
  const t = useT(texts);
  return (
    <>
      <p>{count > 0 ? t("niAssociation.linkedCount", { count }) : t("niAssociation.none")}</p>
      <OwnerOnlyNote>{t("niAssociation.ownerOnly")}</OwnerOnlyNote>
    </>
  );
}

/**
 * Builds its text keys from CHECK_POINTS, so a new point needs an entry there and a text under
 * niAssociation.check with the same key.
 */
function Guidance() {
  const t = useT(texts);
  return (
    <>
      <Disclosure title={t("niAssociation.checkTitle")}>
        <ul className="list-disc pl-5 text-sm">
          {CHECK_POINTS.map((point) => (
            <li key={point}>{t(`niAssociation.check.${point}`)}</li>
          ))}
        </ul>
        <p className="mt-2 text-sm text-muted">{t("niAssociation.checkNotEnough")}</p>
      </Disclosure>
      <p className="text-sm text-muted">
        {t("niAssociation.help")} {t("niAssociation.eaNote")}
      </p>
    </>
  );
}
