import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { useStore } from 'zustand';
import { runtimeConfig } from '#core/platform/runtime.ts';
import { LocaleStore } from '#shell/i18n/localeStore.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { resolveRouteMeta } from '#shell/navigation/routeRegistry.ts';

export function documentTitleForPath(pathname: string): string {
  const { kind, title } = resolveRouteMeta(pathname);
  if (kind === 'admin') return 'Vesk Admin';
  return title ? `${runtimeConfig.appName} · ${title}` : runtimeConfig.appName;
}

function setMetaTag(attribute: 'name' | 'property', key: string, content: string): void {
  let tag = document.head.querySelector<HTMLMetaElement>(`meta[${attribute}="${key}"]`);
  if (!tag) {
    tag = document.createElement('meta');
    tag.setAttribute(attribute, key);
    document.head.append(tag);
  }
  tag.content = content;
}

/** What search engines need on the static landing page would be wrong on any other. */
function removeLandingHeadExtras(): void {
  const extras = 'link[rel="alternate"][hreflang], #landing-structured-data';
  for (const element of document.querySelectorAll(extras)) element.remove();
}

/** Title, language and sharing tags of the page in view. */
export function DocumentMeta() {
  const { pathname } = useLocation();
  const locale = useStore(LocaleStore, (s) => s.locale);
  const description = useI18n().brand.meta_description;

  // Apart from the rest: setting the language, even the same one, restyles the whole document.
  useEffect(() => {
    document.documentElement.lang = locale;
  }, [locale]);

  useEffect(() => {
    const title = documentTitleForPath(pathname);
    const image = new URL('/icon-512.png', window.location.origin).href;
    document.title = title;
    setMetaTag('name', 'description', description);
    setMetaTag('property', 'og:title', title);
    setMetaTag('property', 'og:description', description);
    setMetaTag('property', 'og:type', 'website');
    setMetaTag('property', 'og:url', window.location.href);
    setMetaTag('property', 'og:image', image);
    setMetaTag('name', 'twitter:card', 'summary');
    setMetaTag('name', 'twitter:image', image);
    removeLandingHeadExtras();
  }, [pathname, description]);

  return null;
}
