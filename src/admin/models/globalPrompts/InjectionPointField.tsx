import { AdminToggleChips } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { GLOBAL_PROMPT_INJECTION_POINTS, toggleInjectionPoint } from './slotForms.ts';

interface InjectionPointFieldProps {
  points: string[];
  onChange: (points: string[]) => void;
}

export const InjectionPointField = ({ points, onChange }: InjectionPointFieldProps) => (
  <AdminField label="注入场景" isGroup>
    <AdminToggleChips<string>
      label="注入场景"
      choices={GLOBAL_PROMPT_INJECTION_POINTS.options}
      values={points}
      onChange={(_, pressed) => onChange(toggleInjectionPoint(points, pressed))}
    />
  </AdminField>
);
