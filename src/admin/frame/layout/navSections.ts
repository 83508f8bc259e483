import type { LucideIcon } from 'lucide-react';
import { useState } from 'react';
import { useLocation } from 'react-router';
import type { Dictionary } from '#shell/i18n/useI18n.ts';
import { adminPaths } from '../adminPaths.ts';

type AdminTexts = Dictionary['admin'];

/** The sections in their order, each with the key of its title. */
const SECTIONS = [
  ['overview', 'overview'],
  ['user-community', 'user_community'],
  ['character-content', 'character_content'],
  ['operations', 'operations'],
  ['model-agent', 'model_agent'],
  ['analytics', 'analytics'],
  ['diagnostics', 'diagnostics'],
  ['system', 'system'],
] as const;

/** What the navigation needs of a row in the table of pages. A page without a link is reached from other pages. */
export interface AdminNavRow {
  path: string;
  link?: {
    section: (typeof SECTIONS)[number][0];
    key: string;
    name: string | ((admin: AdminTexts) => string);
    icon: LucideIcon;
    helpText: string;
  };
}

export interface AdminNavLink {
  key: string;
  name: string;
  to: string;
  icon: LucideIcon;
  helpText: string;
}

export interface AdminNavSection {
  key: string;
  title: string;
  links: AdminNavLink[];
}

export const buildAdminNavSections = (admin: AdminTexts, pages: readonly AdminNavRow[]): AdminNavSection[] =>
  SECTIONS.map(([key, title]) => ({
    key,
    title: admin.nav_sections[title],
    links: pages.flatMap(({ path, link }) => {
      if (link?.section !== key) return [];
      return { ...link, to: path, name: typeof link.name === 'string' ? link.name : link.name(admin) };
    }),
  }));

const covers = ({ to }: AdminNavLink, pathname: string) =>
  pathname === to || (to !== adminPaths.dashboard && pathname.startsWith(`${to}/`));

/** Which sections are open. The section of the current page opens when one comes to it. */
export function useOpenSections(sections: readonly AdminNavSection[], openAtFirst: 'all' | 'first') {
  const { pathname } = useLocation();
  const activeKey = (sections.find(({ links }) => links.some((link) => covers(link, pathname))) ?? sections[0])?.key;
  const [closedKeys, setClosedKeys] = useState(() =>
    openAtFirst === 'all' ? [] : sections.slice(1).map(({ key }) => key),
  );
  const open = (key?: string) => setClosedKeys(closedKeys.filter((closed) => closed !== key));

  const [lastActiveKey, setLastActiveKey] = useState<string>();
  if (lastActiveKey !== activeKey) {
    setLastActiveKey(activeKey);
    open(activeKey);
  }

  const isOpen = (key: string) => !closedKeys.includes(key);
  return { isOpen, toggle: (key: string) => (isOpen(key) ? setClosedKeys([...closedKeys, key]) : open(key)) };
}
