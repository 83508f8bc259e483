// The shared controls inside the shared overlays, on a page of their own.
import '../../src/app/styles.css';
import { Pencil, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { FormDialog } from '#shell/overlays/FormDialog.tsx';
import { SidePanel } from '#shell/overlays/SidePanel.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { DropdownMenu, DropdownMenuItem, DropdownMenuSeparator } from '#shell/ui/DropdownMenu.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#shell/ui/Select.tsx';
import { Slider } from '#shell/ui/Slider.tsx';
import { TextField } from '#shell/ui/TextField.tsx';
import { Tooltip } from '#shell/ui/Tooltip.tsx';

function VoiceSelect({ label, size }: { label: string; size?: 'dense' }) {
  const [voice, setVoice] = useState('');
  return (
    <Select size={size} value={voice} onValueChange={setVoice}>
      <SelectTrigger aria-label={label}>
        <SelectValue placeholder="Choose" />
      </SelectTrigger>
      <SelectContent>
        <SelectItem value="warm">Warm</SelectItem>
        <SelectItem value="clear">Clear</SelectItem>
      </SelectContent>
    </Select>
  );
}

function ControlsPage() {
  const [isPanelOpen, setIsPanelOpen] = useState(true);
  const [isEditing, setIsEditing] = useState(false);
  const [speed, setSpeed] = useState(1);
  const closePanel = () => setIsPanelOpen(false);
  const closeDialog = () => setIsEditing(false);
  return (
    <SidePanel
      aria-label="Details"
      isOpen={isPanelOpen}
      onClose={closePanel}
      onPageKeyDown={({ key }) => key === 'Escape' && closePanel()}
      className="w-72 space-y-4 p-4"
    >
      <VoiceSelect label="Filter" size="dense" />
      <Slider label="Speed" min={0.5} max={2} step={0.05} value={speed} onValueChange={setSpeed} />
      <Tooltip content="Closes the panel">
        <Button onClick={closePanel}>Done</Button>
      </Tooltip>
      <DropdownMenu trigger={<Button variant="secondary">More</Button>}>
        <DropdownMenuItem icon={Pencil} onSelect={() => setIsEditing(true)}>
          Edit
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem icon={Trash2} isDestructive>
          Delete
        </DropdownMenuItem>
      </DropdownMenu>
      <FormDialog
        isOpen={isEditing}
        onClose={closeDialog}
        onSubmit={closeDialog}
        title="Edit"
        submitLabel="Save"
        cancelLabel="Cancel"
      >
        <TextField label="Name" />
        <VoiceSelect label="Voice" />
      </FormDialog>
    </SidePanel>
  );
}

createRoot(document.body.appendChild(document.createElement('div'))).render(
  <MemoryRouter>
    <ControlsPage />
  </MemoryRouter>,
);
