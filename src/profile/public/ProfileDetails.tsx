import { useI18n } from '#shell/i18n/useI18n.ts';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { ProfileFigure, ProfileFigures } from '../ProfileFigures.tsx';
import { ProfileMetaBar } from './ProfileMetaBar.tsx';
import {
  buildCharacterSettingRows,
  buildUserDetailRows,
  isNonBlankText,
  type ProfileDetailRow,
} from './profileRows.ts';
import type { ProfileView } from './profileView.ts';

export function ProfileDetails({ profile }: { profile: ProfileView }) {
  const t = useI18n();
  const tags = [...new Set(profile.userPublic?.interestTags.filter(isNonBlankText))];
  return (
    <div data-testid="profile-details-content" className="flex flex-col gap-6">
      <ListSection>
        <ProfileMetaBar meta={profile.meta} relation={profile.relation} />
      </ListSection>
      <CreatorAssetsSection profile={profile} />
      <ProfileInfoSection
        title="角色设定"
        sectionTestId="profile-character-setting-section"
        rows={buildCharacterSettingRows(profile)}
      />
      <ProfileInfoSection
        title={t.character.profile_basic_info}
        sectionTestId="profile-user-summary-section"
        rows={buildUserDetailRows(profile, t)}
      />
      {tags.length > 0 && (
        <ListSection title={t.character.profile_interest_tags} testId="profile-interest-tags-section">
          <ul className="flex flex-wrap gap-2 p-4">
            {tags.map((tag) => (
              <li
                key={tag}
                data-testid={`profile-interest-tag-${tag}`}
                className="bg-raised text-2sm truncate rounded-full px-3 py-1.5"
              >
                {tag}
              </li>
            ))}
          </ul>
        </ListSection>
      )}
    </div>
  );
}

function CreatorAssetsSection({ profile }: { profile: ProfileView }) {
  if (!profile.userPublic) return null;
  const { createdRoleCount, adoptedRoleCount, fanCount } = profile.userPublic.creatorAssets;
  return (
    <ListSection title="创作者资产" testId="profile-creator-assets-section">
      <ProfileFigures>
        <ProfileFigure value={createdRoleCount} label="创作角色" testId="profile-creator-assets-created-roles" />
        <ProfileFigure value={adoptedRoleCount} label="被领养角色" testId="profile-creator-assets-adopted-roles" />
        <ProfileFigure value={fanCount} label="粉丝数" testId="profile-creator-assets-role-fans" />
      </ProfileFigures>
    </ListSection>
  );
}

interface ProfileInfoSectionProps {
  title: string;
  sectionTestId: string;
  rows: readonly ProfileDetailRow[];
}

function ProfileInfoSection({ title, sectionTestId, rows }: ProfileInfoSectionProps) {
  if (rows.length === 0) return null;
  return (
    <ListSection title={title} testId={sectionTestId}>
      <dl className="divide-y">
        {rows.map(({ key, label, value }) => (
          <div key={key} data-testid={`profile-row-${key}`} className="px-4 py-3">
            <dt className="text-muted text-xs">{label}</dt>
            <dd className="text-md mt-0.5 wrap-anywhere whitespace-pre-wrap">{value}</dd>
          </div>
        ))}
      </dl>
    </ListSection>
  );
}
