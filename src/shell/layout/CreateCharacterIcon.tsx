interface CreateCharacterIconProps {
  size?: number;
  strokeWidth?: number;
  className?: string;
}

export const CreateCharacterIcon = ({ size = 22, strokeWidth = 2, className }: CreateCharacterIconProps) => (
  <svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill="none"
    stroke="currentColor"
    strokeWidth={strokeWidth}
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
    className={className}
  >
    <rect x="3" y="3" width="18" height="18" rx="5" />
    <path d="M12 7.5c.5 2.8 1.7 4 4.5 4.5-2.8.5-4 1.7-4.5 4.5-.5-2.8-1.7-4-4.5-4.5 2.8-.5 4-1.7 4.5-4.5Z" />
  </svg>
);
