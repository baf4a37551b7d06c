/*
 * Shows one PDF on a screen of its own, with screen capture blocked while it is open. `Pages`
 * loads a preview into a local file once per mount and draws a spinner, an error or the document.
 * `PdfViewer` around it holds what must outlast an attempt: the attempt counter and the finding
 * that the PDF is not shared. A retry raises the counter, which changes the key and so mounts a
 * fresh `Pages`. Downloading takes a separate path through `useDocActions`.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { errorOf } from "../../api/apiError";
import { AppText } from "../../components/AppText";
import { BottomActions } from "../../components/BottomActions";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { ErrorState } from "../../components/ErrorState";
import { Header } from "../../components/Header";
import { LinkGate } from "../../components/LinkGate";
import { Screen } from "../../components/Screen";
import { Spinner } from "../../components/Spinner";
import { Column } from "../../components/Stack";
import { PdfView } from "../../device/PdfView";
import { blockScreenCapture } from "../../device/screenCapture";
import type { LinkState } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { type AddressSource, type DocRef, previewToLocalFile } from "../../lib/documents";
import { goBack } from "../../lib/navigation";
import { useTheme } from "../../theme/ThemeProvider";
import { useDocActions } from "./useDocActions";

interface PdfViewerProps {
  title: string;
  active: LinkState;
  /** Nothing is loaded until it is known. */
  docRef: DocRef | null;
  captureKey: string;
  previewUrl?: AddressSource;
  downloadUrl?: AddressSource;
}

/**
 * Tell the two apart by the key, not by its value: `failure` is null when the file loaded but
 * could not be drawn.
 */
type Preview = { uri: string } | { failure: unknown };

interface PagesProps extends PdfViewerProps {
  onRetry: () => void;
  onNotShared: () => void;
}

/** One attempt, with a new address: each works only once. */
function Pages({ onRetry, onNotShared, ...props }: PagesProps) {
  const { title, active, docRef, previewUrl } = props;
  const { linkId } = active;
  const t = useT();
  const [preview, setPreview] = useState<Preview>();
  // As an effect event it reads the current props without being a dependency of the effect.
  // Without a link or a document it does nothing and the spinner stays; once either is known, the
  // changed key mounts a new `Pages` that loads.
  const load = useEffectEvent(() => {
    if (!linkId || !docRef) return;
    previewToLocalFile(linkId, docRef, { fetchUrl: previewUrl }).then(setPreview, (failure) => {
      // This one failure goes to the parent, which replaces the whole screen with a message that
      // offers no retry. The others stay here and can be retried.
      if (errorOf(failure).code === "MOBILE_PDF_NOT_READY") onNotShared();
      else setPreview({ failure });
    });
  });
  // The empty list ties one load to one mount, so a later render does not ask for another address.
  useEffect(() => load(), []);

  if (!preview) return <Spinner />;
  if ("failure" in preview) return <ErrorState onRetry={onRetry} />;
  return (
    <>
      <Card padded={false} style={{ flex: 1, overflow: "hidden" }}>
        <PdfView uri={preview.uri} title={title} onError={() => setPreview({ failure: null })} />
      </Card>
      <AppText variant="bodySmall" color="text2" center>
        {t("payslips.zoomHint")}
      </AppText>
    </>
  );
}

/** A whole screen that shows one PDF, with Download and Share. */
export function PdfViewer(props: PdfViewerProps) {
  const { title, active, docRef, captureKey, downloadUrl } = props;
  const { link, linkId } = active;
  const t = useT();
  const { space } = useTheme();
  const [attempt, setAttempt] = useState(0);
  const [isNotShared, setIsNotShared] = useState(false);
  const actions = useDocActions({ linkId, docRef, title, fetchUrl: downloadUrl });
  // Stands before the early return because hooks must run in the same order on every render. Its
  // result serves as the cleanup of the effect.
  useEffect(() => blockScreenCapture(captureKey), [captureKey]);
  if (isNotShared) {
    return (
      <Screen background="bg" statusBar="light">
        <Header title={title} onBack={goBack} />
        <ErrorState message={t("payslips.pdfNotShared")} />
      </Screen>
    );
  }
  return (
    <Screen background="bg" statusBar="light">
      <Header title={title} onBack={goBack} rightAction={actions.shareIcon} />
      <Column
        fill
        gap={12}
        style={{
          marginTop: -space.scale[16],
          paddingHorizontal: space.screenX,
          paddingBottom: space.sheetGap,
        }}
      >
        <LinkGate state={active}>
          {/* A new key drops the result of a load that is still running, and what the link may no longer read. */}
          <Pages
            key={JSON.stringify([linkId, link?.permissions, docRef, attempt])}
            {...props}
            onRetry={() => setAttempt(attempt + 1)}
            onNotShared={() => setIsNotShared(true)}
          />
        </LinkGate>
        {actions.savedNote}
      </Column>
      <BottomActions>
        <Button icon="doc" label={t("payslips.downloadPdf")} onPress={actions.open} />
      </BottomActions>
      {actions.sheet}
    </Screen>
  );
}
