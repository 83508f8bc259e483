import { mergeClassNames } from '#core/lib/classNames.ts';
import { ButtonBase, type ButtonBaseProps } from './ButtonBase.tsx';

const variants = {
  default: 'bg-accent text-on-accent hover:bg-accent-strong',
  destructive: 'bg-destructive text-on-state hover:bg-destructive/90',
  outline: 'border bg-surface hover:bg-raised',
  secondary: 'border bg-raised hover:border-faint',
  ghost: 'text-muted hover:bg-accent-soft hover:text-foreground',
  link: 'text-accent underline-offset-4 hover:underline',
};

const sizes = {
  default: 'h-12 rounded-xl px-4 text-sm',
  sm: 'h-9 rounded-lg px-3 text-2sm',
  lg: 'h-14 rounded-full px-8 text-base',
  icon: 'size-10 rounded-lg',
};

interface ButtonProps extends ButtonBaseProps {
  variant?: keyof typeof variants;
  size?: keyof typeof sizes;
}

export const Button = ({ variant = 'default', size = 'default', className, ...props }: ButtonProps) => (
  <ButtonBase
    {...props}
    className={mergeClassNames(
      'inline-flex shrink-0 items-center justify-center gap-2 font-medium whitespace-nowrap transition active:scale-95 disabled:pointer-events-none disabled:opacity-50',
      variants[variant],
      sizes[size],
      className,
    )}
  />
);
