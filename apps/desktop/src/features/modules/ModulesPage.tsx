/*
 * Lists the modules available to the person as a grid of cards, with a count of how many are on.
 * useMyModules supplies the entries, the load failure and the retry, and DataView is handed all
 * three along with the empty state and the skeleton. Switching happens inside each ModuleCard, and
 * the count follows because it is read from the same store.
 */
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Skeleton } from "@quorvex/ui/Skeleton";
import { Blocks } from "lucide-react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppSelector } from "../../shared/state/hooks.ts";
import { selectActiveModules } from "../../shared/state/slices/modules.ts";
import { ModuleCard } from "./ModuleCard.tsx";
import { texts } from "./texts.ts";
import { useMyModules } from "./useMyModules.ts";

/**
 * Shared by the loaded cards and their skeletons, so both lay out in the same columns at each
 * width.
 */
const GRID = "grid gap-5 @xl:grid-cols-2 @4xl:grid-cols-3";

export default function ModulesPage() {
  const t = useT(texts);
  const { entries, failure, reload } = useMyModules();
  const active = useAppSelector(selectActiveModules).length;
  // Zero while the list is loading as well as when it is empty, which hides the count badge in
  // both cases instead of showing "0 of 0 on".
  const total = entries?.length ?? 0;

  const empty = (
    <Card>
      <EmptyState
        icon={Blocks}
        title={t("modulesPage.emptyTitle")}
        description={t("modulesPage.emptyText")}
      />
    </Card>
  );

  return (
    <Page>
      <PageHeader
        title={t("modulesPage.title")}
        description={t("modulesPage.description")}
        meta={total > 0 && <Badge>{t("modulesPage.activeCount", { active, total })}</Badge>}
      />
      <DataView
        data={entries}
        error={serverErrorText(failure, t)}
        onRetry={reload}
        empty={empty}
        skeleton={<CardSkeletons />}
      >
        {(loaded) => (
          <div className={GRID}>
            {loaded.map((entry) => (
              <ModuleCard key={entry.module._id} entry={entry} />
            ))}
          </div>
        )}
      </DataView>
    </Page>
  );
}

function CardSkeletons() {
  return (
    <div className={GRID}>
      {[1, 2, 3].map((card) => (
        <Skeleton key={card} className="h-64 rounded-xl" />
      ))}
    </div>
  );
}
