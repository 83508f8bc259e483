import { useQuery } from '@tanstack/react-query';
import { Settings } from 'lucide-react';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { AuthStore } from '#core/session/authStore.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { isAdminUser } from '#shell/staff.ts';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { belowHero } from '../heroStyles.ts';
import { ProfileFigure, ProfileFigures } from '../ProfileFigures.tsx';
import { readCreatorAssets } from '../public/profileView.ts';
import { OwnProfileHeader } from './OwnProfileHeader.tsx';
import { profileMetricsQuery, useOwnProfile } from './ownProfileQueries.ts';
import { StaffShortcuts } from './StaffShortcuts.tsx';

export function ProfilePage() {
  const { nav } = useI18n();
  const navigation = useStackNavigation();
  const user = useOwnProfile();
  const token = useStore(AuthStore, (state) => state.token);
  const { data: metrics } = useQuery(profileMetricsQuery(user?.id));
  const { createdRoleCount, adoptedRoleCount, fanCount } = readCreatorAssets(metrics);
  useEffect(() => trackEvent('profile_page_viewed'), []);

  return (
    <div data-testid="profile-scroll-area" className="page-ambient h-full overflow-x-hidden overflow-y-auto">
      <h1 className="sr-only">{nav.profile}</h1>
      <div className="mx-auto md:max-w-2xl md:px-6 md:pt-6">
        <OwnProfileHeader user={user} />
        <div className={`${belowHero} gap-3`}>
          <ListSection testId="profile-community-stats">
            <ProfileFigures>
              <ProfileFigure
                value={createdRoleCount}
                label="创作角色"
                testId="profile-stat-created-characters"
                link={navigation.linkTo(paths.myCharacters)}
              />
              <ProfileFigure value={adoptedRoleCount} label="被领养角色" testId="profile-stat-adopted-characters" />
              <ProfileFigure value={fanCount} label="粉丝数" testId="profile-stat-role-fans" />
            </ProfileFigures>
          </ListSection>
          {isAdminUser({ token, role: user?.role }) && <StaffShortcuts />}
          <ListSection>
            <ListRow
              icon={<Settings />}
              title="设置"
              subtitle="通知、反馈与账号相关设置"
              testId="profile-item-settings"
              {...navigation.linkTo(paths.settings)}
              className="min-h-16"
            />
          </ListSection>
        </div>
      </div>
    </div>
  );
}
