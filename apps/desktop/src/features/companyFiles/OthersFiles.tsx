import type { FolderPool } from "@quorvex/contracts/file";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { FolderOpen } from "lucide-react";
import { COMPANY_DOCUMENTS } from "../../shared/api/services/files.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** In place of the files of a colleague's folder, if none of them is the user's or shared with the user. */
export function OthersFiles({ pool }: { pool: FolderPool }) {
  const t = useT(texts);
  // Only a company's documents can be shared with a colleague.
  const text = pool === COMPANY_DOCUMENTS.pool ? "companyText" : "text";
  return (
    <EmptyState
      icon={FolderOpen}
      title={t("folderNav.othersFiles.title")}
      description={t(`folderNav.othersFiles.${text}`)}
    />
  );
}
