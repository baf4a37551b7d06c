/*
 * Draws the conversation of a request as bubbles, with the client's own messages on the right and
 * the team's on the left. The opening message is not part of the stored thread, so it is first
 * turned into an entry and put in front. Attachment rows are shared with the request card, and a
 * press on one travels up through `onOpen` with the file id.
 */
import type {
  ClientRequestDetail,
  RequestAttachment,
  ThreadEntryView,
} from "@quorvex/contracts/serviceRequest";
import { AppText } from "../../components/AppText";
import { BubbleFill } from "../../components/BubbleFill";
import { Icon } from "../../components/Icon";
import { SectionLabel } from "../../components/SectionLabel";
import { Column, Row } from "../../components/Stack";
import { Touchable } from "../../components/Touchable";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { useTheme } from "../../theme/ThemeProvider";
import type { ColorName } from "../../theme/tokens";
import { sizeLabel } from "../companyFiles/fileLabels";
import { openingMessage } from "./answers";

/**
 * The caller decides how to open the file. A row without a file id never calls this.
 */
export type OpenAttachment = (fileId: string) => void;

interface AttachmentRowsProps {
  attachments: readonly RequestAttachment[];
  color: ColorName;
  onOpen: OpenAttachment;
}

/**
 * Returns a bare array with no wrapper, so the parent sets the spacing, and an empty list draws
 * nothing.
 */
export function AttachmentRows({ attachments, color, onOpen }: AttachmentRowsProps) {
  const t = useT();
  const { colors, space } = useTheme();
  return attachments.map(({ fileId, name, size }) => {
    // Carries its own key because it is returned directly when there is no file id, and then the
    // name serves as the key.
    const row = (
      <Row key={fileId || name} gap={8} style={{ minHeight: space.scale[36] }}>
        <Icon name="file" size={18} color={colors[color]} />
        <AppText variant="bodySmallBold" color={color} lines={1} style={{ flexShrink: 1 }}>
          {name || t("requests.attachFile")}
        </AppText>
        <AppText variant="bodySmall" color={color} style={{ flexShrink: 0 }}>
          {sizeLabel(size)}
        </AppText>
      </Row>
    );
    // Without a file id there is nothing to open, so the row stays visible but cannot be pressed.
    return fileId ? (
      <Touchable key={fileId} onPress={() => onOpen(fileId)}>
        {row}
      </Touchable>
    ) : (
      row
    );
  });
}

function Bubble({ entry, onOpen }: { entry: ThreadEntryView; onOpen: OpenAttachment }) {
  const t = useT();
  const { space } = useTheme();
  const { authorKind, authorName, prevTeam, text, attachments, at } = entry;
  // System entries have no author, date or side and stand centred as plain text. Attachments on
  // such an entry are not drawn.
  if (authorKind === "system")
    return (
      <AppText variant="bodySmall" color="text2" center>
        {text}
      </AppText>
    );
  const isOwn = authorKind === "client";
  const side = isOwn ? "flex-end" : "flex-start";
  const color = isOwn ? "onAccent" : "text1";
  // The client's own entries always say "you", whatever `authorName` holds. A team entry without a
  // name falls back to the general team label.
  const author = isOwn ? t("requests.you") : authorName || t("requests.team");
  // The previous-team remark is added only to entries that are not the client's own.
  return (
    <Column gap={4} style={{ maxWidth: "86%", alignSelf: side, alignItems: side }}>
      <Row
        gap={8}
        style={{ maxWidth: "100%", flexWrap: "wrap", paddingHorizontal: space.scale[8] }}
      >
        <AppText variant="status" weight={700} color="text2">
          {prevTeam && !isOwn ? `${author} · ${t("requests.prevTeam")}` : author}
        </AppText>
        <AppText variant="status" color="text2">
          {formatDate(at)}
        </AppText>
      </Row>
      <BubbleFill isBranded={isOwn}>
        <AppText selectable color={color}>
          {text}
        </AppText>
        <AttachmentRows attachments={attachments} color={color} onOpen={onOpen} />
      </BubbleFill>
    </Column>
  );
}

/** The service keeps the first message in the payload, not in the thread. */
function entriesOf(request: ClientRequestDetail): ThreadEntryView[] {
  // The request's `createdAt` is renamed to `at`, so it can serve as the date of the opening
  // entry.
  const { id, attachments, createdAt: at, thread } = request;
  const text = openingMessage(request);
  // Without a message no opening bubble is made, and `RequestCard` lists the attachments instead.
  // Both use `openingMessage` for the decision, and they must go on agreeing.
  if (!text) return thread;
  // Borrows the request's own id, which becomes the React key of the first bubble. A new array is
  // built because `thread` belongs to the loaded request and must not be changed.
  return [
    { id, authorKind: "client", authorName: null, prevTeam: false, text, attachments, at },
    ...thread,
  ];
}

/**
 * The empty text depends on the entries after the opening message has been added, so a request
 * with a message but no replies shows its bubble and no such text.
 */
export function RequestThread({
  request,
  onOpen,
}: {
  request: ClientRequestDetail;
  onOpen: OpenAttachment;
}) {
  const t = useT();
  const entries = entriesOf(request);
  return (
    <>
      <SectionLabel>{t("requests.conversation")}</SectionLabel>
      {entries.map((entry) => (
        <Bubble key={entry.id} entry={entry} onOpen={onOpen} />
      ))}
      {entries.length === 0 && (
        <AppText variant="bodySmall" color="text2" center>
          {t("requests.noReplies")}
        </AppText>
      )}
    </>
  );
}
