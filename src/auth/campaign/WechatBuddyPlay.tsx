import { useQuery } from '@tanstack/react-query';
import { type ComponentType, useState } from 'react';
import { useParams } from 'react-router';
import { useStore } from 'zustand';
import { NetworkStatusBanner } from '#shell/layout/NetworkStatusBanner.tsx';
import { useBackRequest } from '#shell/navigation/backButton.ts';
import { EntryBackground } from '../EntryBackground.tsx';
import { BirthScreen } from './BirthScreen.tsx';
import { type CampaignState, createCampaign, visitorErrorText, type ScreenProps } from './campaign.ts';
import { LandingScreen } from './LandingScreen.tsx';
import { LoadingScreen, TurningRings } from './LoadingScreen.tsx';
import { MbtiScreen } from './MbtiScreen.tsx';
import { marketingPlayQuery } from './playSession.ts';
import { ResultScreen } from './ResultScreen.tsx';
import { ShareScreen } from './ShareScreen.tsx';

type Screen = CampaignState['screen'];

const screens: Record<Screen, ComponentType<ScreenProps>> = {
  landing: LandingScreen,
  birth: BirthScreen,
  mbti: MbtiScreen,
  loading: LoadingScreen,
  result: ResultScreen,
  share: ShareScreen,
};

/**
 * The public campaign page: a few questions, a reading, and the companion that follows from it. It looks the same to
 * everybody, whatever theme and font the application has.
 */
export function WechatBuddyPlay() {
  const { slug = 'wechat-buddy' } = useParams();
  return (
    <div lang="zh-CN" className="theme-light theme-font-system text-foreground font-sans">
      <div className="fixed inset-x-0 top-0 z-10">
        <NetworkStatusBanner />
      </div>
      <OpenCampaign key={slug} slug={slug} />
    </div>
  );
}

const NOT_OPEN = '活动不存在或未发布。';

function OpenCampaign({ slug }: { slug: string }) {
  const { data, error, isPending } = useQuery(marketingPlayQuery(slug));
  if (isPending) {
    return (
      <EntryBackground className="items-center justify-center">
        <TurningRings text="正在准备..." />
      </EntryBackground>
    );
  }
  if (!data?.isOpen) {
    return (
      <EntryBackground className="items-center justify-center text-center">
        <h1 className="text-2xl">活动暂时不可访问</h1>
        <p role="alert" className="text-muted mt-2 text-sm">
          {error ? visitorErrorText(error, NOT_OPEN) : NOT_OPEN}
        </p>
      </EntryBackground>
    );
  }
  return <Play slug={slug} />;
}

/** Where Back leads inside the page; from the other screens it leaves. */
const screensBefore: Partial<Record<Screen, Screen>> = { birth: 'landing', mbti: 'birth', share: 'result' };

function Play({ slug }: { slug: string }) {
  const [campaign] = useState(() => createCampaign(slug));
  const screen = useStore(campaign.store, (s) => s.screen);
  const before = screensBefore[screen];
  useBackRequest(() => before && campaign.goTo(before), before !== undefined);
  const Screen = screens[screen];
  return (
    <div data-testid="wechat-buddy-fortune-play">
      {/* Each screen begins at its top. */}
      <EntryBackground key={screen}>
        <main
          className={`mx-auto flex w-full flex-1 flex-col pb-6 transition-opacity duration-400 starting:opacity-0 ${screen === 'result' ? 'max-w-100 md:max-w-200' : 'max-w-90 md:my-auto md:flex-none'}`}
        >
          <Screen campaign={campaign} />
        </main>
      </EntryBackground>
    </div>
  );
}
