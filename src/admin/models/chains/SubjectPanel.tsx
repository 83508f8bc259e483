import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import { buildRoutingConstraintLabels, type ChainSubject } from './subject.ts';

export const SubjectPanel = ({ subject: { description, tags, constraints, agents } }: { subject: ChainSubject }) => (
  <section className="flex flex-col gap-3 rounded-lg border p-4 text-xs wrap-anywhere">
    {description && <p className="text-2sm">{description}</p>}
    <BadgeList labels={[...tags, ...buildRoutingConstraintLabels(constraints)]} />
    {agents.length > 0 && (
      <div className="border-t pt-3">
        <h2 className="text-muted text-xs font-medium">关联 Agent</h2>
        <ul className="mt-2 grid gap-2 sm:grid-cols-2 lg:grid-cols-3">
          {agents.map((agent) => (
            <li key={agent.key}>
              <p className="font-medium">{agent.displayName}</p>
              <p className="text-muted">{agent.description}</p>
            </li>
          ))}
        </ul>
      </div>
    )}
  </section>
);
