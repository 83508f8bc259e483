import type { ComponentType } from 'react';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { CreateEntryGrid } from './CreateEntryGrid.tsx';
import type { StepProps } from './mockBlocks.tsx';
import { STEP_TITLES, useMockFlow, type Step } from './mockFlow.ts';
import { QuickFooter, QuickStep } from './QuickStep.tsx';
import { AdvancedStep, ImageStep, StoryStep, SuccessStep, VoiceStep } from './sideSteps.tsx';
import { TemplateStep } from './TemplateStep.tsx';

const HubStep = ({ flow }: StepProps) => (
  <CreateEntryGrid
    onStartDirectCreate={() => flow.push('quick')}
    onStartFromTemplate={() => flow.push('template')}
    onStartLocalCreate={() => flow.push('quick')}
    onOpenImage={() => flow.push('image')}
    onOpenVoice={() => flow.push('voice')}
    onOpenStory={() => flow.push('story')}
  />
);

const steps: Record<Step, ComponentType<StepProps>> = {
  hub: HubStep,
  template: TemplateStep,
  quick: QuickStep,
  image: ImageStep,
  voice: VoiceStep,
  advanced: AdvancedStep,
  story: StoryStep,
  success: SuccessStep,
};

/** A mock-up for trying out the structure of the creation flow. It sends nothing and stores nothing. */
export function CreateCharacterIaMock() {
  const flow = useMockFlow();
  const CurrentStep = steps[flow.step];
  return (
    <main className="h-dvh">
      {/* Each step starts at its top. */}
      <StackPage
        key={flow.step}
        title={STEP_TITLES[flow.step]}
        headerTestId="create-ia-mock-title"
        backButtonTestId="create-ia-mock-back"
        onBack={flow.back}
        showDesktopHeader
        headerWidth="form"
        containerClassName="md:max-w-3xl"
        contentClassName="gap-4"
        footer={flow.step === 'quick' && <QuickFooter flow={flow} />}
        footerClassName="md:max-w-3xl"
      >
        <CurrentStep flow={flow} />
      </StackPage>
    </main>
  );
}
