import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page } from "@quorvex/ui/Page";
import { BookOpen } from "lucide-react";
import { useNavigate, useParams } from "react-router";
import { LeaveGuard } from "../../shared/components/LeaveGuard.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { isGuide, unfinishedWork } from "../../shared/session/unfinishedWork.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { GuideHeader } from "./GuideHeader.tsx";
import { GuideHome } from "./GuideHome.tsx";
import { GuideTopic } from "./GuideTopic.tsx";
import { type Library, LibraryContext } from "./library.ts";
import { texts } from "./texts.ts";

export function Guide({ library }: { library: Library }) {
  const { topicId } = useParams();
  const topic = topicId && library.readyTopic(topicId);
  return (
    <LibraryContext value={library}>
      <Page>
        <KeptWork />
        {!topicId && <GuideHome />}
        {topicId && (topic ? <GuideTopic key={topic.id} topic={topic} /> : <NotFound />)}
      </Page>
    </LibraryContext>
  );
}

/** The way back to a pay run or a letter that the guide was opened from. */
function KeptWork() {
  const t = useT(texts);
  const navigate = useNavigate();
  const work = unfinishedWork(useUser()?._id);
  if (!work) return null;
  return (
    <>
      <Banner
        actions={
          <Button size="sm" onClick={() => navigate(work.path)}>
            {t("guide.kept.back")}
          </Button>
        }
      >
        {t("guide.kept.text")}
      </Banner>
      <LeaveGuard
        isChanged={() => true}
        keep={(to) => isGuide(to) || to === work.path}
        title={t("guide.kept.leave")}
        message={t("guide.kept.lost")}
        confirmLabel={t("guide.kept.confirm")}
        cancelLabel={t("guide.kept.stay")}
      />
    </>
  );
}

function NotFound() {
  const t = useT(texts);
  const navigate = useNavigate();
  const goHome = () => void navigate("/guide");
  return (
    <>
      <GuideHeader onHome={goHome} />
      <Card>
        <EmptyState
          icon={BookOpen}
          title={t("guide.notFound")}
          action={<Button onClick={goHome}>{t("guide.back")}</Button>}
        />
      </Card>
    </>
  );
}
