import { ArrowRight, Globe } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link, useNavigate } from 'react-router';
import type { LandingLocale } from '#shell/landing/copy.ts';
import { paths } from '#shell/navigation/paths.ts';
import { BrandLogo } from '#shell/ui/BrandLogo.tsx';
import { Button } from '#shell/ui/Button.tsx';

interface LandingNavProps {
  locale: LandingLocale;
  enterLabel: string;
  onEnter: () => void;
  /** In place of the buttons for the other language and for entering. */
  rightSlot?: ReactNode;
}

export const landingHome = (locale: LandingLocale): string => (locale === 'en' ? paths.homeEnglish : paths.home);

/** The bar that stays at the top of a landing page. */
export function LandingNav({ locale, enterLabel, onEnter, rightSlot }: LandingNavProps) {
  const navigate = useNavigate();
  const isChinese = locale === 'zh-CN';
  return (
    <nav
      aria-label="primary"
      className="bg-surface/90 sticky top-3 z-10 mx-auto flex h-14 w-full max-w-275 items-center justify-between rounded-full border pr-2 pl-4 shadow-sm"
    >
      <Link to={landingHome(locale)} className="flex items-center gap-2.5 rounded-lg font-semibold">
        <BrandLogo className="size-7" alt="" />
        Vesk
      </Link>
      {rightSlot ?? (
        <div className="flex items-center gap-1">
          <Button
            variant="ghost"
            size="sm"
            aria-label={isChinese ? 'Switch to English' : '切换中文'}
            onClick={() => void navigate(isChinese ? paths.homeEnglish : paths.home)}
          >
            <Globe size={16} />
            {isChinese ? 'EN' : '中文'}
          </Button>
          <Button size="sm" onClick={onEnter} className="rounded-full">
            {enterLabel}
            <ArrowRight size={16} />
          </Button>
        </div>
      )}
    </nav>
  );
}
