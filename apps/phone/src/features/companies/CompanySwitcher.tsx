import { ScrollView } from "react-native";
import { BottomSheet } from "../../components/BottomSheet";
import { useT } from "../../i18n/language";
import { switchTo } from "../../session/nav";
import { CompanyList, type CompanyListProps } from "./CompanyList";

interface CompanySwitcherProps extends Omit<CompanyListProps, "onPick"> {
  visible: boolean;
  onClose: () => void;
}

/** The companies in a sheet. A pick closes it and opens that link's home. */
export function CompanySwitcher({ visible, onClose, ...list }: CompanySwitcherProps) {
  const t = useT();
  return (
    <BottomSheet visible={visible} onClose={onClose} title={t("common.switchCompany")}>
      <ScrollView>
        <CompanyList
          {...list}
          onPick={(role, linkId) => {
            onClose();
            switchTo(role, linkId);
          }}
        />
      </ScrollView>
    </BottomSheet>
  );
}
