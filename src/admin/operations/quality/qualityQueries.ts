import { adminMutation } from '#admin/frame/data/adminMutation.ts';
import { adminQuery } from '#admin/frame/data/adminQuery.ts';
import { readAgentHeatmapRow, readQualitySummary, readTuningSession } from '#core/api/admin/quality.ts';
import { api, longTimeout } from '#core/http/request.ts';
import { inField, listOf } from '#core/lib/shape.ts';
import { saveBlob } from '#core/platform/saveFile.ts';

const report = (name: string, window: string) =>
  ({
    key: ['admin', 'dashboard', name, window],
    path: `/v1/admin/dashboard/${name}`,
    params: { window },
    staleTime: 60_000,
  }) as const;

export const useQualitySummary = adminQuery((window: string) => ({
  ...report('quality-summary', window),
  read: readQualitySummary,
}));

export const useAgentHeatmap = adminQuery((window: string) => ({
  ...report('agent-heatmap', window),
  read: inField('rows', listOf(readAgentHeatmapRow)),
}));

export const useTuningSessions = adminQuery((window: string) => ({
  ...report('tuning-sessions', window),
  params: { window, limit: 20 },
  read: inField('rows', listOf(readTuningSession)),
}));

async function exportQualityMarkdown(window: string): Promise<void> {
  const answer = await api.get<unknown>('/v1/admin/dashboard/export-markdown', { window }, longTimeout);
  const markdown = typeof answer === 'string' ? answer : JSON.stringify(answer, null, 2);
  saveBlob(new Blob([markdown], { type: 'text/markdown;charset=utf-8' }), `quality-report-${window}.md`);
}

export const useExportQualityMarkdown = adminMutation({ send: exportQualityMarkdown });
