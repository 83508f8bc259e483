import { ArrowLeft } from 'lucide-react';
import { Link, useLocation, useNavigate } from 'react-router';
import { LANDING_COPY, landingLocaleFromPath, WECHAT_LANDING_COPY } from '#shell/landing/copy.ts';
import { paths } from '#shell/navigation/paths.ts';
import { Button } from '#shell/ui/Button.tsx';
import { EntryBackground } from '../EntryBackground.tsx';
import { LandingFooter } from './LandingFooter.tsx';
import { LandingHero } from './LandingHero.tsx';
import { landingHome, LandingNav } from './LandingNav.tsx';

/** Tells people that their characters can come along into WeChat. Its address decides the language. */
export function WechatLandingPage() {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const locale = landingLocaleFromPath(pathname === paths.wechatLandingEnglish ? paths.homeEnglish : paths.home);
  const copy = WECHAT_LANDING_COPY[locale];
  const { nav, footer } = LANDING_COPY[locale];
  const enter = () => void navigate(paths.register);
  return (
    <EntryBackground>
      <div lang={locale} className="contents">
        <LandingNav
          locale={locale}
          enterLabel={nav.enter}
          onEnter={enter}
          rightSlot={
            <Button asChild variant="ghost" size="sm" className="rounded-full">
              <Link to={landingHome(locale)}>
                <ArrowLeft size={16} />
                {copy.back}
              </Link>
            </Button>
          }
        />
        <main className="m-auto w-full">
          <LandingHero
            status={{ label: copy.statusLabel, hint: copy.statusHint }}
            title={
              <>
                {copy.title}
                <br />
                {copy.title2}{' '}
              </>
            }
            highlight={copy.highlight}
            desc={copy.desc}
            primary={{ label: copy.cta, onClick: enter }}
          />
        </main>
        <LandingFooter tagline={footer.tagline} />
      </div>
    </EntryBackground>
  );
}
