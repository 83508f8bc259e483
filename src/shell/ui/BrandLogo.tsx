import { mergeClassNames } from '#core/lib/classNames.ts';

export const BrandLogo = ({ className, alt = '澜岫 Vesk logo' }: { className?: string; alt?: string }) => (
  <img
    src="/brand/vesk-logo-color.svg"
    alt={alt}
    className={mergeClassNames('block shrink-0 object-contain', className)}
  />
);
