const samples = Object.entries({
  genderClause: '一位男性角色',
  descriptionClause: '，黑色短发，穿着白色衬衫，气质克制但有吸引力',
  extraPromptClause: '，近景头像，单人构图，不要画面文字',
  name: '小满',
  age: '23岁',
  gender: '男',
  personality: '温柔体贴',
  appearance: '黑色短发，棕色眼睛',
  extra: '半身像，光线柔和',
  description: '温柔的年轻男性，黑发，白衬衫',
});

/** A variable without a sample stays as it is. */
export const fillPromptSamples = (promptTemplate: string): string =>
  samples.reduce((prompt, [name, sample]) => prompt.replaceAll(`{{${name}}}`, sample), promptTemplate);
