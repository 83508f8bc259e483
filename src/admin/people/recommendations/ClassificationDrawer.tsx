import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminFacts } from '#admin/frame/widgets/AdminFacts.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import { TextBlock } from '#admin/frame/widgets/JsonBlock.tsx';
import type { AdminClassificationItem } from '#core/api/admin/classifications.ts';
import type { AdminCharacterTemplate } from '#core/api/admin/templates.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { PageSpinner } from '#shell/ui/Spinner.tsx';
import { useAdminCharacterTemplate } from '../templates/templateQueries.ts';
import { ClassificationStatusBadge } from './ClassificationStatusBadge.tsx';

const PROMPTS = [
  ['角色设定', 'settingPrompt'],
  ['关系设定', 'relationshipPrompt'],
  ['语言风格', 'speechStyleGuide'],
  ['外貌描述', 'appearanceDescription'],
] as const;

interface DetailProps {
  template: AdminCharacterTemplate;
  item: AdminClassificationItem | undefined;
}

const ClassificationTemplateDetail = ({ template, item }: DetailProps) => (
  <div className="flex flex-col gap-4">
    <div className="flex items-center gap-3">
      <Avatar size="xl" src={template.avatarUrl} name={template.name} />
      <div className="min-w-0 space-y-1 wrap-anywhere">
        <div className="flex flex-wrap items-center gap-1.5">
          <span className="mr-1 text-sm font-medium">{template.name}</span>
          <AdminBadge variant={template.status === 'published' ? 'success' : 'default'}>{template.status}</AdminBadge>
          {template.origin === 'official' ? (
            <AdminBadge variant="accent">官方</AdminBadge>
          ) : (
            <AdminBadge>用户分享</AdminBadge>
          )}
          <ClassificationStatusBadge status={item?.status} />
        </div>
        <p className="text-2xs text-muted">ID: {template.id}</p>
      </div>
    </div>
    <AdminPanel title="分类结果">
      <AdminFacts
        className="grid-cols-3"
        facts={[
          [
            '内容方向',
            <BadgeList key="directions" labels={item?.contentDirections ?? []} variant="accent" empty="-" />,
          ],
          ['人格气质', <BadgeList key="personalities" labels={item?.personalityTypes ?? []} empty="-" />],
          ['角色标签', <BadgeList key="roles" labels={item?.roleTags ?? []} empty="-" />],
        ]}
      />
    </AdminPanel>
    <AdminPanel title="模板信息">
      <AdminFacts
        facts={[
          ['可见性', template.visibility],
          ['分类', template.category],
          ['申领数', template.claimCount],
          ['实例数', template.agentCount],
          ['创建时间', formatAdminDateTime(template.createdAt)],
          ['更新时间', formatAdminDateTime(template.updatedAt)],
        ]}
      />
    </AdminPanel>
    <AdminPanel isBare title="提示词">
      {PROMPTS.map(([label, field]) => (
        <AdminField key={field} isGroup label={label}>
          <TextBlock className="max-h-48 border font-sans text-xs">{template[field]?.trim() || '-'}</TextBlock>
        </AdminField>
      ))}
    </AdminPanel>
  </div>
);

interface ClassificationDrawerProps {
  templateId: string | null;
  item: AdminClassificationItem | undefined;
  onClose: () => void;
}

export function ClassificationDrawer({ templateId, item, onClose }: ClassificationDrawerProps) {
  const template = useAdminCharacterTemplate(templateId ?? '');
  return (
    <AdminSideDrawer
      testId="admin-classification-template-detail-drawer"
      title={item?.name || template.data?.name || '模板详情'}
      isOpen={templateId !== null}
      onClose={onClose}
    >
      <AdminQueryState query={template} loading={<PageSpinner />} notFound={<AdminErrorState message="模板不存在" />}>
        {(loaded) => <ClassificationTemplateDetail template={loaded} item={item} />}
      </AdminQueryState>
    </AdminSideDrawer>
  );
}
