/*
 * The frame around the employee's and the employer's home. With a link it draws the children under
 * the shared header; without one it draws an error, a spinner or the state that explains the
 * missing link. Meanwhile two hooks act on the role: `useRoleHome` gets this home and its link,
 * and `useLostStart` may move the person to their other side. The header's company button opens
 * the switcher, whose visibility is kept here.
 */
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import { router } from "expo-router";
import { type ReactNode, useEffect, useState } from "react";
import { ErrorState } from "../../components/ErrorState";
import { HeroSurface } from "../../components/HeroSurface";
import { Screen } from "../../components/Screen";
import { ShellHeader } from "../../components/ShellHeader";
import { Spinner } from "../../components/Spinner";
import { type LinkState, useMe, useRoleHome } from "../../hooks/useActiveLink";
import type { Reloadable } from "../../hooks/useQuery";
import { useNotifications } from "../../hooks/useNotifications";
import { useT } from "../../i18n/language";
import { isWaiting } from "../../lib/activeLink";
import { errorText } from "../../lib/errorText";
import { companyInitials, initials } from "../../lib/initials";
import { PATHS } from "../../lib/paths";
import { switchTo } from "../../session/nav";
import { getStartRole, setStartRole } from "../../session/role";
import { useTheme } from "../../theme/ThemeProvider";
import { CompanySwitcher } from "../companies/CompanySwitcher";
import { NoLinkState, otherSide } from "../companies/NoLinkState";

interface HomeFrameProps {
  /**
   * Which of the two homes this is, whatever link the person has.
   */
  home: LinkKind;
  /** From `useEmployment` or `useEmployer`. */
  active: LinkState;
  greeting: string;
  roleChip?: string;
  /**
   * The home's own data. It is handed to the surface only once there is a link; before that, the
   * account's query takes its place.
   */
  query?: Reloadable;
  /** Drawn once there is a link. The first child is a `<Card lift>`. */
  children?: ReactNode;
}

/**
 * The error is checked first, so it shows even if account data from before is still there. With
 * neither an error nor an account, the data is still on its way.
 */
function WithoutLink({ home, active }: Pick<HomeFrameProps, "home" | "active">) {
  const t = useT();
  if (active.error)
    return (
      <ErrorState message={errorText(active.error, t)} onRetry={() => void active.refetch()} />
    );
  return active.me ? <NoLinkState home={home} me={active.me} /> : <Spinner />;
}

/** The person may have lost the side that they once chose to start on. An Owner who waits hasn't. */
function useLostStart(home: LinkKind, { me, link }: LinkState): void {
  // Stays false until the account has loaded, so a slow load isn't taken for a lost side. On the
  // employer home, one waiting link is enough to stay; on the employee home, waiting links make no
  // difference.
  const isLost = me && !link && !(home === "employer" && me.links.some(isWaiting));
  // Undefined if there is no other side to go to; the person then stays and sees the state without
  // a link.
  const other = isLost ? otherSide(me.companies, home) : undefined;
  useEffect(() => {
    async function startOnOther({ kind, linkId }: NonNullable<typeof other>): Promise<void> {
      // Moves only a person whose stored start is this home. Someone who starts on the other side
      // and came here by choice is left alone.
      if ((await getStartRole()) !== home) return;
      // The new start is stored as well, so the next start doesn't lead back to the side that was
      // lost.
      setStartRole(kind);
      switchTo(kind, linkId);
    }
    if (other) void startOnOther(other);
  }, [home, other]);
}

/** What both homes share: the company switcher, the bell, the way to the profile, and the states without a link. */
export function HomeFrame({ home, active, greeting, roleChip, query, children }: HomeFrameProps) {
  const { space } = useTheme();
  const [isSwitching, setIsSwitching] = useState(false);
  const { me, link, linkId, company, companies } = active;
  const account = useMe();
  // An employer's link has no name, but the same person may be an employee too.
  const employee = link?.employee ?? me?.links.find((other) => other.employee)?.employee;
  // Used for the avatar's initials. Without an employee's name on any link it falls back to the
  // email, and it is undefined until the account has loaded.
  const person = employee ? `${employee.firstName} ${employee.lastName}` : me?.account.email;
  useRoleHome(home, linkId);
  useLostStart(home, active);
  // Built even without a link, so the switcher, the bell and the profile stay within reach; the
  // company's name is then simply absent.
  const header = (
    <ShellHeader
      rowsOnly
      greeting={greeting}
      roleChip={roleChip}
      companyName={company?.name}
      companyInitials={(home === "employee" ? companyInitials : initials)(company?.name)}
      many={(me?.links.length ?? 0) > 1}
      avatar={initials(person)}
      unread={useNotifications().data?.unread}
      onSwitch={() => setIsSwitching(true)}
      onBell={() => router.push(PATHS.notifications)}
      onProfile={() => router.push(PATHS.profile)}
    />
  );
  return (
    <Screen background="bg" statusBar="light">
      <HeroSurface header={header} padFull={space.topHomeBottom} query={link ? query : account}>
        {link ? children : <WithoutLink home={home} active={active} />}
      </HeroSurface>
      <CompanySwitcher
        visible={isSwitching}
        onClose={() => setIsSwitching(false)}
        companies={companies}
        activeLinkId={linkId}
      />
    </Screen>
  );
}
