import { useEffect, useState } from 'react';

interface ActiveSectionOptions {
  sectionIds: readonly string[];
  /** By default a band between 10% and 20% of the window's height. @reserved */
  rootMargin?: string;
}

/** The section that last entered the reading band. For new elements under the same ids, mount the caller anew. */
export function useActiveSection({ sectionIds, rootMargin = '-10% 0px -80% 0px' }: ActiveSectionOptions) {
  const [activeId, setActiveId] = useState<string>();
  useEffect(() => {
    if (typeof IntersectionObserver === 'undefined') return undefined;
    const observer = new IntersectionObserver(
      (entries) => {
        const entered = entries.findLast(({ isIntersecting }) => isIntersecting);
        if (entered) setActiveId(entered.target.id);
      },
      { rootMargin },
    );
    for (const id of sectionIds) {
      const element = document.getElementById(id);
      if (element) observer.observe(element);
    }
    return () => observer.disconnect();
  }, [sectionIds, rootMargin]);
  return { activeId, scrollTo: (id: string) => document.getElementById(id)?.scrollIntoView({ behavior: 'smooth' }) };
}
