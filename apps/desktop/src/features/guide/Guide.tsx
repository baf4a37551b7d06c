import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page } from "@quorvex/ui/Page";
import { BookOpen } from "lucide-react";
import { useNavigate, useParams } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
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
        {!topicId && <GuideHome />}
        {topicId && (topic ? <GuideTopic key={topic.id} topic={topic} /> : <NotFound />)}
      </Page>
    </LibraryContext>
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
