import * as v from 'valibot';
import type { ModelPackage as ModelPackageView, ModelPackageCatalog, UserApiConfig } from '#core/api/apiConfig.ts';
import { type ModelPackage, modelPackages, packageSelections, selectedPackageItem } from '../../records/ai/packages.ts';
import { providerOf, usableModel } from '../../records/ai/providers.ts';
import { scenes } from '../../records/ai/registry.ts';
import { type UserProvider, userProviders } from '../../records/ai/userProviders.ts';
import { say } from '../../server/context.ts';
import { createRecord, ownRecord } from '../../server/crud.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';
import { nonEmptyText } from '../../server/schemas.ts';

const providerNames = new Map([
  ['openai', 'OpenAI'],
  ['anthropic', 'Anthropic'],
  ['deepseek', 'DeepSeek'],
  ['doubao', '豆包 (字节跳动)'],
  ['zhipu', '智谱 AI'],
  ['qwen', '通义千问 (阿里)'],
  ['moonshot', 'Moonshot (月之暗面)'],
  ['minimax', 'MiniMax'],
  ['openrouter', 'OpenRouter'],
  ['siliconflow', 'SiliconFlow (硅基流动)'],
  ['tavily', 'Tavily'],
]);

const BaseUrl = v.pipe(
  v.string(),
  v.trim(),
  v.url('请填写有效的 Base URL'),
  v.regex(/^https?:/i, '请填写有效的 Base URL'),
);
const Access = v.object({
  providerId: v.picklist([...providerNames.keys()]),
  baseUrl: v.optional(BaseUrl),
  // With a message of its own, a refusal never repeats what was sent.
  apiKey: v.message(nonEmptyText(), '请填写 API Key'),
});
const NewConfig = v.object({ ...Access.entries, baseUrl: BaseUrl, modelName: nonEmptyText() });

const configView = ({ userId, createdAt, updatedAt, ...config }: UserProvider): UserApiConfig => config;

const packageView = ({
  id,
  slug,
  name,
  description,
  priceLabel,
  isDefault,
  vipRequired,
  items,
}: ModelPackage): ModelPackageView => ({
  id,
  slug,
  name: say(name),
  description: description && say(description),
  priceLabel: priceLabel && say(priceLabel),
  isDefault,
  vipRequired,
  // No memberships are sold here.
  locked: vipRequired,
  items: items.flatMap(({ executionTargetKey, modelRef }) => {
    const model = usableModel(modelRef);
    return model ? [{ executionTargetKey, providerName: providerOf(model).name, modelName: model.modelName }] : [];
  }),
});

const offeredPackages = (): ModelPackageView[] =>
  modelPackages
    .all()
    .filter(({ enabled }) => enabled)
    .toSorted((a, b) => a.sortOrder - b.sortOrder)
    .map(packageView);

export const apiConfigRoutes = userRoutes({
  'GET /api-config': ({ user }): { configs: UserApiConfig[] } => ({
    configs: userProviders
      .all()
      .filter(({ userId }) => userId === user.id)
      .map(configView),
  }),
  'POST /api-config': ({ user, readBody }): { config: UserApiConfig } => {
    const { providerId, baseUrl, modelName } = readBody(NewConfig);
    const config = createRecord(userProviders, {
      userId: user.id,
      providerId,
      providerName: providerNames.get(providerId) ?? providerId,
      configType: providerId === 'tavily' ? 'search' : 'llm',
      modelName,
      baseUrl,
      isActive: true,
    });
    return { config: configView(config) };
  },
  'DELETE /api-config/:id': ({ user, params }) => userProviders.delete(ownRecord(userProviders, user, params.id).id),
  'POST /api-config/test': ({ readBody }): { success: boolean; message: string } => {
    readBody(Access);
    return { success: false, message: 'This local service calls no provider.' };
  },

  'GET /api-config/model-packages': ({ user }): ModelPackageCatalog => ({
    packages: offeredPackages(),
    targets: scenes
      .all()
      .filter(({ configurableInUserSettings }) => configurableInUserSettings)
      .map(({ id, label, description, agentKey }) => {
        const chosenId = packageSelections.get(user.id)?.byScene[id];
        const selectedPackageId = chosenId && selectedPackageItem(user.id, id) ? chosenId : null;
        return { key: id, label: say(label), description: say(description), agentKey, selectedPackageId };
      }),
  }),
  'PUT /api-config/model-package-selections/:key': ({ user, params, readBody }) => {
    const { packageId } = readBody(v.object({ packageId: v.string() }));
    const scene = scenes.need(params.key);
    const chosen = offeredPackages().find(({ id }) => id === packageId);
    const servesScene = chosen?.items.some(({ executionTargetKey }) => executionTargetKey === scene.id);
    if (!scene.configurableInUserSettings || !servesScene) refuse(400, 'PACKAGE_NOT_OFFERED', '此套餐未配置该场景模型');
    if (chosen?.locked) refuse(403, 'VIP_REQUIRED', '此套餐仅限 VIP 使用');
    packageSelections.put({
      id: user.id,
      byScene: { ...packageSelections.get(user.id)?.byScene, [scene.id]: packageId },
    });
  },
});
