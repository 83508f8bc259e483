import { useMemo, type ComponentProps } from 'react';
import { encode } from 'uqr';

export interface QrCodeProps extends ComponentProps<'svg'> {
  value: string;
  /** What the code leads to; without it a screen reader passes over the code. */
  label?: string;
  size: number;
  /** How much of the code may be damaged or covered: 7, 15, 25 or 30 per cent. */
  level?: 'L' | 'M' | 'Q' | 'H';
  /** The empty rim, in modules. */
  margin?: number;
}

export default function QrCodeDrawing({ value, label, size, level = 'M', margin = 0, ...props }: QrCodeProps) {
  const code = useMemo(() => encode(value, { ecc: level, border: margin }), [value, level, margin]);
  const path = code.data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : ''))).join('');
  return (
    <svg
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
      viewBox={`0 0 ${code.size} ${code.size}`}
      width={size}
      height={size}
      fill="currentColor"
      shapeRendering="crispEdges"
      {...props}
    >
      <path d={path} />
    </svg>
  );
}
