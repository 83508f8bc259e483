export interface ImageVariant {
  url: string;
  width: number;
  height: number;
}

export interface AvatarVariants {
  tiny?: ImageVariant | null;
  small?: ImageVariant | null;
  medium?: ImageVariant | null;
  original?: ImageVariant | null;
}

/** An image crop: the point that stays in view (0 to 1) and how far to zoom in (1 to 3). */
export interface FocalCrop {
  focalX: number;
  focalY: number;
  zoom: number;
}
