import { formatChineseDateTime } from '#admin/frame/formats.ts';
import type { ImageTemplateRender } from '#core/api/admin/imageTemplates.ts';

/** What is no time shows as it is. */
export const formatStudioTime = (time: string): string => formatChineseDateTime(time, time);

export const renderLabel = ({ scenarioLabel, scenarioKey }: ImageTemplateRender): string =>
  scenarioLabel || scenarioKey;
