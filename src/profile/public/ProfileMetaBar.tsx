import { Bot, Check, UserRound } from 'lucide-react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { type Dictionary, useI18n } from '#shell/i18n/useI18n.ts';
import type { ProfileMeta, ProfileRelation } from './profileView.ts';

type Texts = Dictionary['character'];

function entityLabel({ kind, status }: ProfileRelation, texts: Texts): string {
  if (kind === 'user') return texts.entity_type_user;
  return status === 'template' ? texts.entity_type_template : texts.entity_type_character;
}

function relationLabel({ kind, status }: ProfileRelation, texts: Texts): string {
  if (status === 'friend') return kind === 'user' ? texts.relation_friend : texts.relation_ai_friend;
  return status === 'template' ? texts.entity_type_template : texts.relation_stranger;
}

export function ProfileMetaBar({ meta, relation }: { meta: ProfileMeta; relation: ProfileRelation }) {
  const { character: texts } = useI18n();
  const Icon = relation.kind === 'user' ? UserRound : Bot;
  const isFriend = relation.status === 'friend';
  return (
    <div data-testid="profile-meta-bar" className="flex min-h-12 flex-wrap items-center gap-x-3 px-4 py-2">
      <span data-testid="profile-entity-badge" className="flex items-center gap-2 text-sm font-medium">
        <Icon className="text-muted size-4.5" />
        {entityLabel(relation, texts)}
      </span>
      {relation.kind === 'user' && meta.isOnline !== null && (
        <span data-testid="profile-online-status" className="text-2sm text-muted flex items-center gap-1.5">
          <span className={mergeClassNames('size-2 rounded-full', meta.isOnline ? 'bg-online' : 'bg-offline')} />
          {meta.isOnline ? texts.status_online : texts.status_offline}
        </span>
      )}
      {relation.status !== 'self' && (
        <span
          data-testid="profile-relation-badge"
          className={mergeClassNames('tag tag-soft ml-auto', isFriend && 'tag-cyan')}
        >
          {isFriend && <Check className="size-3.5" />}
          {relationLabel(relation, texts)}
        </span>
      )}
    </div>
  );
}
