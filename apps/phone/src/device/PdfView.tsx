import { WebView } from "react-native-webview";
import { allowLocalFile } from "../lib/webviewGuard";

export interface PdfViewProps {
  /** A local file. */
  uri: string;
  title: string;
  onError: () => void;
}

/** The web view opens an origin that isn't listed in the browser, without asking the guard. So all are listed. */
const ASK_THE_GUARD = ["*"];

/** For iOS, whose web view shows PDFs. */
export function PdfView({ uri, title, onError }: PdfViewProps) {
  return (
    <WebView
      aria-label={title}
      source={{ uri }}
      allowingReadAccessToURL={uri}
      originWhitelist={ASK_THE_GUARD}
      onShouldStartLoadWithRequest={allowLocalFile}
      onError={onError}
      scalesPageToFit
      incognito
      javaScriptEnabled={false}
      setSupportMultipleWindows={false}
      cacheEnabled={false}
      allowsLinkPreview={false}
      style={{ flex: 1 }}
    />
  );
}
