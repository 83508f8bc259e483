import { useState } from 'react';
import { useNavigate } from 'react-router';
import { paths } from '#shell/navigation/paths.ts';

export const STEP_TITLES = {
  hub: '创建入口 Mock',
  template: '从模板开始',
  quick: '快速创建角色',
  image: '设置形象',
  voice: '设置声音',
  advanced: '高级设置',
  story: '故事起稿',
  success: '创建完成',
};

export type Step = keyof typeof STEP_TITLES;

const emptyTexts = {
  name: '',
  setting: '',
  relationship: '',
  appearance: '',
  speechStyle: '',
  thingsToAvoid: '',
  publicIntro: '',
  openingLine: '',
  story: '',
};

export type MockText = keyof typeof emptyTexts;

const startValues = {
  ...emptyTexts,
  voiceId: 'warm',
  appliedTemplateName: '',
  autoPolish: true,
  isPublic: false,
  isBilingual: false,
  isExtraOpen: false,
  templateTab: 'character',
};

export type MockFlow = ReturnType<typeof useMockFlow>;

/** All that the mock-up remembers: its values, and the steps that led to the current one. */
export function useMockFlow() {
  const navigate = useNavigate();
  const [values, setValues] = useState(startValues);
  const [stack, setStack] = useState<Step[]>(['hub']);
  return {
    values,
    update: (changes: Partial<typeof startValues>) => setValues((now) => ({ ...now, ...changes })),
    step: stack.at(-1) ?? 'hub',
    push: (step: Step) => setStack([...stack, step]),
    replace: (step: Step) => setStack(stack.with(-1, step)),
    back: () => {
      if (stack.length > 1) setStack(stack.slice(0, -1));
      else if (window.history.length > 1) void navigate(-1);
      // The page may stand alone, without the application that could show another path.
      else window.location.replace(paths.messages);
    },
  };
}
