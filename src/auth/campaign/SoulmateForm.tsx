import { useEffect } from 'react';
import { useStore } from 'zustand';
import { askBeforeUnload } from '#shell/forms/askBeforeUnload.ts';
import { Button } from '#shell/ui/Button.tsx';
import { FormLabel } from '#shell/ui/FormLabel.tsx';
import { Input } from '#shell/ui/Input.tsx';
import type { ScreenProps } from './campaign.ts';
import type { SoulmateProfile } from './fortune.ts';
import {
  hasSoulmateEdits,
  SOULMATE_EDITABLE_FIELDS,
  SOULMATE_FIELD_LABELS,
  SOULMATE_FIELD_MAX_LENGTHS,
  type SoulmateEdits,
} from './soulmateFields.ts';

interface SoulmateFormProps extends ScreenProps {
  typed: SoulmateEdits;
  profile: SoulmateProfile;
}

export function SoulmateForm({ campaign, typed, profile }: SoulmateFormProps) {
  const isSyncing = useStore(campaign.store, (s) => s.isSyncing);
  const isEdited = hasSoulmateEdits(typed, profile);
  useEffect(() => (isEdited ? askBeforeUnload(() => true) : undefined), [isEdited]);
  return (
    <form
      data-testid="soulmate-edit-form"
      onSubmit={(event) => {
        event.preventDefault();
        campaign.saveEdits();
      }}
      className="mt-6 space-y-5"
    >
      {SOULMATE_EDITABLE_FIELDS.map((field) => {
        const control = {
          id: `edit-soulmate-${field}`,
          'data-testid': `soulmate-edit-${field}`,
          value: typed[field],
          maxLength: SOULMATE_FIELD_MAX_LENGTHS[field],
          onChange: (event: { target: { value: string } }) => campaign.type(field, event.target.value),
        };
        return (
          <div key={field} className="space-y-2">
            <FormLabel htmlFor={control.id} className="block">
              {SOULMATE_FIELD_LABELS[field]}
            </FormLabel>
            {field === 'relationshipType' ? (
              <Input {...control} />
            ) : (
              <textarea
                {...control}
                // Where the field cannot measure its text itself, this comes close.
                rows={Math.ceil(typed[field].length / 15)}
                className="ui-control block field-sizing-content min-h-22 w-full resize-none rounded-xl px-4 py-3 text-base"
              />
            )}
          </div>
        );
      })}
      <div className="grid grid-cols-2 gap-2.5">
        <Button variant="outline" data-testid="soulmate-cancel" onClick={campaign.stopEditing}>
          返回
        </Button>
        <Button type="submit" data-testid="soulmate-save" disabled={isSyncing || !isEdited}>
          保存
        </Button>
      </div>
    </form>
  );
}
