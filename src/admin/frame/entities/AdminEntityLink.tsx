import { Link, type LinkProps, useLocation } from 'react-router';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { type AdminEntityRef, formatAdminEntityLabel, formatAdminEntityRef, getAdminEntityHref } from './refs.ts';
import { withSurface } from './surfaceParams.ts';

interface AdminEntityLinkProps extends Omit<LinkProps, 'to'> {
  entity: AdminEntityRef;
  label?: string | null;
  /** "drawer" opens the entity surface over the current page. */
  surface?: 'detail' | 'drawer';
  /** Replaces `className` where the kind has no page. @reserved */
  disabledClassName?: string;
  'data-testid'?: string;
}

export function AdminEntityLink(props: AdminEntityLinkProps) {
  const { entity, label, surface = 'detail', className, disabledClassName, children, ...attributes } = props;
  const reference = entity.id ? formatAdminEntityRef({ kind: entity.kind, id: entity.id }) : undefined;
  const link = {
    ...attributes,
    title: attributes.title ?? reference,
    className: mergeClassNames('text-accent font-medium hover:underline', className),
    children: children ?? formatAdminEntityLabel(entity, label),
  };
  if (surface === 'drawer' && reference) return <SurfaceLink reference={reference} {...link} />;

  const href = getAdminEntityHref(entity);
  if (href) return <Link to={href} {...link} />;
  return (
    <span
      title={link.title}
      data-testid={link['data-testid']}
      className={mergeClassNames('text-muted', disabledClassName ?? className)}
    >
      {link.children}
    </span>
  );
}

function SurfaceLink({ reference, ...link }: Omit<LinkProps, 'to'> & { reference: string }) {
  const { pathname, search, hash } = useLocation();
  return <Link to={{ pathname, search: withSurface(search, { entity: reference }), hash }} {...link} />;
}
