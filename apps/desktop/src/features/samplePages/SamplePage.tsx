/*
 * Lays out the sample pages: a header with an add button above a grid of cards that all show the
 * same props. Departments and Projects pass in texts they have already translated, and only the
 * edit and delete labels are looked up here.
 */
import { Button, IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Pencil, Plus, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/**
 * The numbers serve only as React keys, and the length of the list sets how many cards appear.
 */
const CARDS = [1, 2, 3, 4, 5, 6];

type Props = {
  title: string;
  addLabel: string;
  /**
   * Stands before the name. Departments passes one and Projects leaves it out.
   */
  badge?: ReactNode;
  name: string;
  subtitle: string;
  facts: { label: string; value: ReactNode }[];
  /**
   * Rendered again in each card, so it must not hold ids that have to be unique on the page.
   */
  children?: ReactNode;
};

/** Six copies of one sample card. Nothing is loaded or saved, and the buttons have no action. */
export function SamplePage({ title, addLabel, badge, name, subtitle, facts, children }: Props) {
  const t = useT(texts);
  return (
    <Page>
      <PageHeader
        title={title}
        actions={
          <Button variant="primary" icon={Plus}>
            {addLabel}
          </Button>
        }
      />
      <div className="grid gap-5 @xl:grid-cols-2 @4xl:grid-cols-3">
        {CARDS.map((card) => (
          <Card key={card}>
            <div className="flex items-center gap-2">
              {badge}
              <div className="min-w-0 flex-1">
                <h2 className="truncate font-semibold">{name}</h2>
                <p className="text-sm text-muted">{subtitle}</p>
              </div>
              <IconButton icon={Pencil} size="sm" variant="ghost" label={t("common.edit")} />
              <IconButton icon={Trash2} size="sm" variant="ghost" label={t("common.delete")} />
            </div>
            <DescriptionList items={facts} />
            {children}
          </Card>
        ))}
      </div>
    </Page>
  );
}

/**
 * Shared with the pages so that a department's badge and a project's team circles look alike.
 */
export const CIRCLE =
  "grid size-8 shrink-0 place-items-center rounded-full bg-accent-soft text-xs font-semibold text-accent-ink ring-2 ring-surface";
