import { AudioLines, Image, Settings2, TriangleAlert } from 'lucide-react';
import { Link } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { withQueryParams } from '#admin/frame/entities/hrefs.ts';
import { formatCount, formatShortDateTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { ModelScene } from '#core/api/admin/modelRouting.ts';

const modalities = labelTable({
  text: '文本',
  image: '图片',
  audio: '语音',
  video: '视频',
  file: '文件',
  embedding: '向量',
});
const routingModes = labelTable({ primary: ['主模型', 'success'], fallback: '后备' });

const modalityLabel = (word: string) => modalities.label(word);

const ModalityBadges = ({ words }: { words: readonly string[] }) => (
  <BadgeList labels={words.map(modalityLabel)} empty="-" />
);

function SceneUsageCell({ scene: { usage, outputModalities } }: { scene: ModelScene }) {
  const showsImages = usage.generatedImages > 0 || outputModalities.includes('image');
  const showsAudio = usage.audioCalls > 0 || outputModalities.includes('audio');
  if (!showsImages && !showsAudio) return '-';
  return (
    <>
      {showsImages && (
        <div className="flex items-center gap-1">
          <Image className="text-muted size-3.5 shrink-0" />
          生成图片 {formatCount(usage.generatedImages)} 张
        </div>
      )}
      {showsAudio && (
        <div className="flex items-center gap-1">
          <AudioLines className="text-muted size-3.5 shrink-0" />
          语音 {formatCount(usage.audioCalls)} 次 / {formatCount(usage.totalTokens)} tokens
        </div>
      )}
    </>
  );
}

function SceneCurrentModelCell({ scene: { currentModel } }: { scene: ModelScene }) {
  if (!currentModel) {
    return (
      <span className="text-warning flex items-center gap-1">
        <TriangleAlert className="size-3.5" />
        未配置
      </span>
    );
  }
  const { providerName, modelName, routingMode, inheritedFromTaskType } = currentModel;
  return (
    <>
      <div className="truncate">{providerName ? `${providerName} / ${modelName}` : modelName}</div>
      <div className="mt-0.5 flex gap-1">
        <routingModes.Badge value={routingMode} />
        {inheritedFromTaskType && <AdminBadge>继承任务级</AdminBadge>}
      </div>
    </>
  );
}

export const sceneColumns: AdminColumn<ModelScene>[] = [
  {
    id: 'name',
    header: '名称',
    className: 'max-2xl:max-w-44',
    cell: ({ name, agentKey, key }) => (
      <div title={`${agentKey} · ${key}`}>
        <TwoLines first={name} second={`${agentKey} · ${key}`} />
      </div>
    ),
  },
  { id: 'input', header: '输入', cell: (scene) => <ModalityBadges words={scene.inputModalities} /> },
  { id: 'output', header: '输出', cell: (scene) => <ModalityBadges words={scene.outputModalities} /> },
  { id: 'lastCall', header: '最近调用时间', cell: ({ usage }) => formatShortDateTime(usage.lastCalledAt) },
  { id: 'calls', header: '调用总次数', align: 'right', cell: ({ usage }) => formatCount(usage.callCount) },
  {
    id: 'tokens',
    header: 'Tokens 数',
    align: 'right',
    cell: ({ usage }) => (
      <TwoLines
        first={formatCount(usage.totalTokens)}
        second={`in ${formatCount(usage.inputTokens)} / out ${formatCount(usage.outputTokens)}`}
      />
    ),
  },
  {
    id: 'media',
    header: '图片 / 语音',
    className: 'text-2xs min-w-28 whitespace-normal',
    cell: (scene) => <SceneUsageCell scene={scene} />,
  },
  { id: 'model', header: '当前模型', cell: (scene) => <SceneCurrentModelCell scene={scene} /> },
  {
    id: 'actions',
    header: '操作',
    align: 'right',
    cell: ({ key, taskType }) => (
      <AdminButton asChild variant="secondary" size="xs" data-testid={`admin-model-scene-configure-${key}`}>
        <Link to={withQueryParams(adminPaths.routingScene(taskType), { executionTargetKey: key })}>
          <Settings2 />
          配置
        </Link>
      </AdminButton>
    ),
  },
];
