import { type AdminDrawerStackEntry, useAdminDrawerLabel } from '../entities/drawerStack.tsx';
import { getAdminEntityKind } from '../entities/kinds.ts';
import { AdminFacts } from '../widgets/AdminFacts.tsx';
import { EntityBadges, EntityLinks, EntityReference } from './EntityOverview.tsx';
import { AdminDrawerSection, DrawerView } from './viewParts.tsx';

interface GenericViewProps {
  entry: AdminDrawerStackEntry;
  drawerIndex: number;
}

/** For the kinds without a view of their own: what the registry knows, without a request. */
export function AdminGenericEntityDrawerView({ entry, drawerIndex }: GenericViewProps) {
  const { singularName } = getAdminEntityKind(entry.kind);
  useAdminDrawerLabel(entry.label || singularName, drawerIndex);
  return (
    <DrawerView>
      <EntityBadges kind={entry.kind} />
      <AdminFacts className="grid-cols-3" facts={[['类型', singularName]]} />
      <EntityReference entity={entry} />
      <AdminDrawerSection title="入口" scroll={false}>
        <div className="p-2">
          <EntityLinks entity={entry} />
        </div>
      </AdminDrawerSection>
      <p className="text-muted">该实体暂无抽屉内详情渲染器，可从上方入口进入完整页面。</p>
    </DrawerView>
  );
}
