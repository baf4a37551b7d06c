/*
 * Renders the controls above and below the documents: search, type filter and layout switch at the
 * top, page and page size at the bottom. Neither part has state of its own. Each value is read
 * from the list and each change goes straight to one of its setters, so the two parts stay in step
 * through the list they share.
 */
import { DOCUMENT_TYPES } from "@quorvex/contracts/document";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Toolbar } from "@quorvex/ui/Page";
import { Pagination } from "@quorvex/ui/Pagination";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { SearchInput } from "@quorvex/ui/TextInput";
import { LayoutGrid, List } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import { type DocumentList, PAGE_SIZES } from "./useDocumentList.ts";

/**
 * "all" stands first as the choice without a type. Each value also ends a text key, so a new
 * document type needs a matching filters text.
 */
const FILTERS = ["all", ...DOCUMENT_TYPES] as const;

export function DocumentsToolbar({ list }: { list: DocumentList }) {
  const t = useT(texts);
  return (
    <Toolbar>
      <SearchInput
        className="max-w-72 min-w-40 flex-1"
        label={t("documentsModule.page.search")}
        value={list.search}
        onChange={list.setSearch}
      />
      <CustomSelect
        hideLabel
        className="mr-auto w-36"
        label={t("documentsModule.page.type")}
        options={FILTERS.map((value) => ({
          value,
          label: t(`documentsModule.page.filters.${value}`),
        }))}
        value={list.type}
        onChange={list.setType}
      />
      <SegmentedControl
        iconsOnly
        label={t("documentsModule.page.layout.label")}
        options={[
          { value: "grid", icon: LayoutGrid, label: t("documentsModule.page.layout.grid") },
          { value: "list", icon: List, label: t("documentsModule.page.layout.list") },
        ]}
        value={list.layout}
        onChange={list.setLayout}
      />
    </Toolbar>
  );
}

/**
 * The page renders this only when documents are loaded, so it does not handle an empty list
 * itself.
 */
export function DocumentsPager({ list }: { list: DocumentList }) {
  const t = useT(texts);
  // Adds the current size when it is not among the standard ones, as the select would otherwise
  // have no option for its value. If the standard sizes were 10 and 20, a current size of 30 would
  // give 10, 20, 30, and a current size of 20 would add nothing, because the set drops duplicates.
  // The values are strings and are turned back with Number on change.
  const sizes = [...new Set([...PAGE_SIZES, list.pageSize])].map((size) => ({
    value: String(size),
    label: t("documentsModule.page.perPage", { size }),
  }));
  return (
    <Pagination
      numbered
      alwaysShow
      currentPage={list.page}
      totalItems={list.total}
      pageSize={list.pageSize}
      onPageChange={list.setPage}
    >
      <CustomSelect
        hideLabel
        size="sm"
        className="w-32"
        label={t("documentsModule.page.pageSize")}
        options={sizes}
        value={String(list.pageSize)}
        onChange={(size) => list.setPageSize(Number(size))}
      />
    </Pagination>
  );
}
