import { bootAppearance, isSoftPinkStyle, loadSoftPinkStyles } from '#core/appearance/appearance.ts';
import { registerGuestLimitListener, registerServerErrorToastListener } from '#core/http/errorListeners.ts';
import { setSessionExpiredHandler } from '#core/http/request.ts';
import { runtimeConfig } from '#core/platform/runtime.ts';
import { forceLogout } from '#core/session/logout.ts';
import { followOtherTabs } from '#core/session/otherTabs.ts';
import { bootstrapApp } from './bootstrap.ts';
import './styles.css';

/** On iOS a focused field would zoom the page in. */
function fixIosViewport(): void {
  const viewport = 'width=device-width, initial-scale=1.0, maximum-scale=1.0, user-scalable=no, viewport-fit=cover';
  document.querySelector('meta[name=viewport]')?.setAttribute('content', viewport);
}

setSessionExpiredHandler(forceLogout);
registerGuestLimitListener();
registerServerErrorToastListener();
followOtherTabs();

const { platform } = runtimeConfig;
document.documentElement.dataset.platform = platform;
if (platform === 'ios') fixIosViewport();
if (isSoftPinkStyle(bootAppearance().themeStyle)) void loadSoftPinkStyles();

void bootstrapApp();
