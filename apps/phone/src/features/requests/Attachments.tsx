/** Picking and uploading the files of a request or a reply. */
import { useRef, useState } from "react";
import { completeAttachment, presignAttachment } from "../../api/requests";
import { AppText } from "../../components/AppText";
import { BottomSheet } from "../../components/BottomSheet";
import { Icon } from "../../components/Icon";
import { IconButton } from "../../components/IconButton";
import { MenuRow } from "../../components/MenuRow";
import { Column, Row } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { Touchable } from "../../components/Touchable";
import type { PickKind } from "../../device/pickers";
import { type Upload, type UploadItem, useUpload } from "../../hooks/useUpload";
import { useT } from "../../i18n/language";
import type { Translator } from "../../i18n/translate";
import { useTheme } from "../../theme/ThemeProvider";

/**
 * Shared by the form's pickers and the composer's sheet, so an entry added here shows up in both.
 * The kind goes to upload.pick unchanged.
 */
const PICKERS = [
  { kind: "camera", icon: "camera", label: "requests.attachCamera" },
  { kind: "photos", icon: "image", label: "requests.attachPhotos" },
  { kind: "file", icon: "file", label: "requests.attachFile" },
] as const;

/**
 * Keyed by the status of an upload item, so a new status needs an entry here before Chip can draw
 * it. The color is a key of the theme's colors, not a colour value.
 */
const STATES = {
  uploading: { icon: "clock", color: "text2", label: "requests.attachUploading" },
  done: { icon: "check", color: "green", label: "requests.attachDone" },
  error: { icon: "alert", color: "rose", label: "requests.attachFailed" },
} as const;

/**
 * Keyed by upload.error, which stands for the whole list; the failed upload of one file is shown
 * on its own chip through STATES.
 */
const PICK_ERRORS = {
  toobig: "requests.attachTooBig",
  toomany: "requests.attachTooMany",
  picker: "requests.attachPickerError",
} as const;

/** The files are kept under the key, as the texts beside them are. */
export const useAttachments = (linkId: string, keptKey: string, maxCount?: number): Upload =>
  useUpload({
    // The link is bound here, in both calls, so the presign and complete steps handed to useUpload
    // need only the file or its id.
    presign: (file) => presignAttachment(linkId, file),
    complete: (fileId) => completeAttachment(linkId, fileId),
    maxCount,
    keptKey,
  });

/** Why nothing can be sent yet, or undefined: nothing goes without a file that was picked for it. */
export function filesNotice({ uploading, hasFailed }: Upload, t: Translator): string | undefined {
  // Uploading is tested first: with one file under way and another failed, the user is told to
  // wait, and hears of the failure once nothing is uploading.
  if (uploading) return t("requests.waitUploads");
  // The chip of a failed file offers two ways on: retry and remove.
  return hasFailed ? t("requests.failedUploads") : undefined;
}

/**
 * Retry shows only for a failed item, while remove is there in every state, also during an upload.
 */
function Chip({ item, upload }: { item: UploadItem; upload: Upload }) {
  const t = useT();
  const { colors, space, radius } = useTheme();
  // One lookup gives the icon, the colour and the status text, so the three can't disagree.
  const { icon, color, label } = STATES[item.status];
  return (
    <Row
      gap={10}
      style={{
        paddingLeft: space.scale[12],
        paddingVertical: space.scale[2],
        borderRadius: radius.chip,
        backgroundColor: colors.bg,
      }}
    >
      <Icon name={icon} size={18} color={colors[color]} />
      <Column fill>
        <AppText variant="bodySmallBold" lines={1}>
          {item.name}
        </AppText>
        <AppText role="status" variant="status" color={color}>
          {t(label)}
        </AppText>
      </Column>
      {item.status === "error" && (
        <TextLink label={t("requests.attachRetry")} onPress={() => upload.retry(item.id)} />
      )}
      <IconButton
        icon="x"
        iconSize={18}
        color="text2"
        label={t("requests.attachRemove")}
        onPress={() => upload.remove(item.id)}
      />
    </Row>
  );
}

/** The picked files with their states, and why a file wasn't taken. */
export function AttachmentChips({ upload }: { upload: Upload }) {
  // The error stands below the chips and doesn't replace them, so the files in the list stay in
  // view.
  const t = useT();
  return (
    <>
      {upload.items.map((item) => (
        <Chip key={item.id} item={item} upload={upload} />
      ))}
      {upload.error && (
        <AppText testID="request.attachError" role="alert" variant="label" color="rose">
          {t(PICK_ERRORS[upload.error])}
        </AppText>
      )}
    </>
  );
}

/** A form's three pickers, side by side. */
export function AttachmentPickers({ upload }: { upload: Upload }) {
  // Unlike in AttachButton, a press starts the picker directly, as there is no sheet that has to
  // close first.
  const t = useT();
  const { colors, space, radius } = useTheme();
  return (
    <Row gap={8}>
      {PICKERS.map(({ kind, icon, label }) => (
        <Touchable
          key={kind}
          onPress={() => void upload.pick(kind)}
          style={{
            flex: 1,
            alignItems: "center",
            gap: space.scale[4],
            paddingVertical: space.scale[10],
            borderRadius: radius.button,
            backgroundColor: colors.accentSoft,
          }}
        >
          <Icon name={icon} size={20} color={colors.accent} />
          <AppText variant="bodySmallBold" color="accent" lines={1}>
            {t(label)}
          </AppText>
        </Touchable>
      ))}
    </Row>
  );
}

/** The composer's paper clip, with the three pickers in a sheet. */
export function AttachButton({ upload }: { upload: Upload }) {
  // Choosing and picking are two steps: choose notes the kind and closes the sheet, and onClosed
  // starts the picker once the sheet is gone. This keeps a picker from opening over a sheet that
  // is still leaving.
  const t = useT();
  const { space } = useTheme();
  const [isOpen, setIsOpen] = useState(false);
  // A ref and not state, because nothing on screen depends on it, and onClosed can read the latest
  // value without waiting for a render.
  const chosen = useRef<PickKind>(null);

  function choose(kind: PickKind | null): void {
    // Dismissing the sheet passes null, which wipes an earlier choice. Without that, choosing
    // photos once and later closing the sheet unused would open the photo picker again.
    chosen.current = kind;
    setIsOpen(false);
  }

  return (
    <>
      <IconButton
        testID="request.reply.attach"
        icon="clip"
        color="text2"
        label={t("requests.attach")}
        onPress={() => setIsOpen(true)}
        style={{ width: space.scale[32], height: space.scale[40] }}
      />
      <BottomSheet
        visible={isOpen}
        title={t("requests.attach")}
        onClose={() => choose(null)}
        onClosed={() => chosen.current && void upload.pick(chosen.current)}
      >
        {PICKERS.map(({ kind, icon, label }) => (
          <MenuRow key={kind} icon={icon} label={t(label)} onPress={() => choose(kind)} />
        ))}
      </BottomSheet>
    </>
  );
}
