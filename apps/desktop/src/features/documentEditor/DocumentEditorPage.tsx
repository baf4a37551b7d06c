/*
 * Reads the document id from the address and picks one of three views: the editor, a skeleton
 * while the document loads, or a failure with a retry. With no id nothing is fetched, and the
 * editor opens at once with null, which means a new document.
 */
import { Card } from "@quorvex/ui/Card";
import { FailedState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { useNavigate, useSearchParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { documentsAPI } from "../../shared/api/services/documents.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { OfferContent } from "./OfferContent.tsx";
import { texts } from "./texts.ts";

/** The editor opens only once its document has loaded, so an empty page can't be saved over it. */
export default function DocumentEditorPage() {
  const t = useT(texts);
  const navigate = useNavigate();
  const id = useSearchParams()[0].get("id") ?? "";
  const loaded = useLoad(() => documentsAPI.get(id), [id], {
    enabled: id !== "",
  });

  // The key remounts the editor when the id changes, because OfferContent builds its page editor
  // in a state initializer. Without it, going straight from one document to another would keep the
  // former text.
  if (!id || loaded.data) return <OfferContent key={id} loaded={loaded.data?.data ?? null} />;
  return (
    <Page>
      <PageHeader
        title={t("documentEditor.loadingTitle")}
        back={{ label: t("documentEditor.back"), onClick: () => navigate("/documents") }}
      />
      <Card>
        {loaded.error ? (
          <FailedState
            title={t("documentEditor.loadFailed")}
            message={serverErrorText(loaded.error, t)}
            onRetry={loaded.reload}
          />
        ) : (
          <div aria-busy>
            <SkeletonRows />
          </div>
        )}
      </Card>
    </Page>
  );
}
