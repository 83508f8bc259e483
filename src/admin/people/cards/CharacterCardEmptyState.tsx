import { Link } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';

interface CharacterCardEmptyStateProps {
  title: string;
  description: string;
  characterId: string;
  testIdPrefix: string;
}

export const CharacterCardEmptyState = ({ characterId, testIdPrefix, ...texts }: CharacterCardEmptyStateProps) => (
  <AdminEmptyState
    {...texts}
    testId={`${testIdPrefix}-empty`}
    action={
      <div className="flex flex-wrap justify-center gap-2">
        <AdminButton asChild variant="secondary">
          <Link to={adminPaths.character(characterId)} data-testid={`${testIdPrefix}-back-overview`}>
            返回总览
          </Link>
        </AdminButton>
        <AdminButton asChild>
          <Link to={adminPaths.characterImport} data-testid={`${testIdPrefix}-go-import`}>
            去导入角色卡
          </Link>
        </AdminButton>
      </div>
    }
  />
);
