import { BrandLogo } from '#shell/ui/BrandLogo.tsx';
import { Button } from '#shell/ui/Button.tsx';
import type { ScreenProps } from './campaign.ts';
import { HourDial } from './HourDial.tsx';

export const LandingScreen = ({ campaign: { goTo } }: ScreenProps) => (
  <>
    <BrandLogo className="mx-auto mt-4 h-7" />
    <div className="my-auto py-8 text-center">
      <HourDial className="w-[min(16rem,34dvh)]" />
      <h1 className="theme-font-serif mt-10 font-sans text-3xl">东方命理 × MBTI</h1>
      <p className="text-muted mt-2 text-sm">双维推演 · 解码你的命运密码</p>
      <p className="text-md mt-6 text-balance">当千年命数遇上现代性格科学，你的人生密码正在被重新编译。</p>
    </div>
    <Button size="lg" data-testid="fortune-start" onClick={() => goTo('birth')} className="w-full">
      开始推演
    </Button>
  </>
);
