import type { CompanyFile, FileBrowser } from "@quorvex/contracts/api/mobile/employerViews";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { completeFile, getFileUrl, getFiles, presignFile } from "../../api/employer";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { ErrorLine } from "../../components/ErrorLine";
import { Footnote } from "../../components/Footnote";
import { Header } from "../../components/Header";
import { Icon } from "../../components/Icon";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Loaded } from "../../components/Loaded";
import { Note } from "../../components/Note";
import { Screen } from "../../components/Screen";
import { TextLink } from "../../components/TextLink";
import { useEmployer } from "../../hooks/useActiveLink";
import { useBackAction } from "../../hooks/useBackAction";
import { useOpenFile } from "../../hooks/useOpenFile";
import { useLinkQuery } from "../../hooks/useQuery";
import { useUpload } from "../../hooks/useUpload";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { goBack } from "../../lib/navigation";
import { invalidatePrefix } from "../../lib/queryCache";
import { useTheme } from "../../theme/ThemeProvider";
import { Breadcrumb } from "./Breadcrumb";
import { fileLine, sourceBadge } from "./fileLabels";

function FileRow({ file, linkId }: { file: CompanyFile; linkId: string }) {
  const t = useT();
  const { colors } = useTheme();
  const [tone, source] = sourceBadge(file, useEmployer().isViewer);
  const { open, error } = useOpenFile();
  return (
    <>
      <ListItem
        leadingIcon="doc"
        title={file.name}
        subtitle={fileLine(file)}
        detail={<Badge tone={tone} label={t(source)} />}
        right={<Icon name="download" size={18} color={colors.accent} />}
        onPress={() => open(() => getFileUrl(linkId, file.id))}
      />
      <ErrorLine text={error} />
    </>
  );
}

/** The service takes neither this type of file nor another try with it. */
const REFUSED_TYPE = 415;

function UploadButton({ linkId, folderId }: { linkId: string; folderId?: string }) {
  const t = useT();
  /** The folder that was open when the last file was picked. */
  const [pickedIn, setPickedIn] = useState<string>();
  const upload = useUpload({
    presign: (file) => presignFile(linkId, file),
    async complete(fileId) {
      await completeFile(linkId, fileId);
      // The file lands at the top level, whichever folder is open.
      invalidatePrefix(`er:${linkId}:files:`);
    },
  });
  const last = upload.items.at(-1);
  const hasFailed = last?.status === "error";
  const isRefused = hasFailed && errorOf(last.failure).status === REFUSED_TYPE;
  const failure = isRefused ? t("employer.uploadFailed") : errorText(last?.failure, t);
  const isElsewhere = folderId !== undefined && folderId === pickedIn;
  return (
    <>
      {last?.status === "done" && !upload.error && isElsewhere && (
        <Note
          tone="green"
          icon="check"
          title={t("employer.uploadedTitle", { name: last.name })}
          text={t("employer.uploadedBody")}
        />
      )}
      <ErrorLine
        text={upload.error ? t(`employer.upload_${upload.error}`) : hasFailed ? failure : ""}
      />
      {hasFailed && !isRefused && !upload.error && (
        <TextLink
          testID="files.retryUpload"
          label={t("common.retry")}
          onPress={() => upload.retry(last.id)}
        />
      )}
      <Button
        icon="plus"
        label={t(upload.uploading ? "employer.uploading" : "employer.uploadFile")}
        disabled={upload.uploading}
        onPress={() => {
          setPickedIn(folderId);
          void upload.pick("file");
        }}
      />
      <Footnote>{t("employer.uploadReaders")}</Footnote>
    </>
  );
}

function Folders({ listing, onOpen }: { listing: FileBrowser; onOpen: (id?: string) => void }) {
  const t = useT();
  const { path, folders, items } = listing;
  return (
    <>
      {path.length > 0 && <Breadcrumb path={path} onOpen={onOpen} />}
      {folders.length + items.length === 0 && (
        <EmptyState
          icon="folder"
          title={t("employer.noFilesTitle")}
          text={t("employer.noFilesBody")}
        />
      )}
      {folders.map(({ id, name, count }) => (
        <ListItem
          key={id}
          chevron
          leadingIcon="folder"
          title={name}
          subtitle={t(count === 1 ? "employer.fileCountOne" : "employer.fileCountMany", {
            n: count,
          })}
          onPress={() => onOpen(id)}
        />
      ))}
    </>
  );
}

export function CompanyFilesScreen() {
  const t = useT();
  const active = useEmployer();
  const { linkId, canUpload } = active;
  const [folderId, setFolderId] = useState<string>();
  const query = useLinkQuery(linkId, `er:${linkId}:files:${folderId ?? "root"}`, (id) =>
    getFiles(id, folderId),
  );
  const listing = query.error ? undefined : query.data;
  const parentId = listing?.path.at(-2)?.id;

  useBackAction(Boolean(folderId), () => setFolderId(parentId));

  const title = listing?.path.at(-1)?.name ?? t("employer.files");
  const onBack = (): void => (folderId ? setFolderId(parentId) : goBack());
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<Header flat tall title={title} onBack={onBack} />}
        query={query}
        list={{
          items: listing?.items ?? [],
          keyOf: (file) => file.id,
          renderItem: (file) => <FileRow file={file} linkId={linkId ?? ""} />,
          footer: canUpload && linkId && <UploadButton linkId={linkId} folderId={folderId} />,
        }}
      >
        <LinkGate state={active}>
          <Loaded query={query} message={t("employer.loadError")}>
            {(loaded) => <Folders listing={loaded} onOpen={setFolderId} />}
          </Loaded>
        </LinkGate>
      </ListSurface>
    </Screen>
  );
}
