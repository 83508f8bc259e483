// The layers of the client and of the local service, lowest first. A file imports from its own layer and those below it.
import { dirname, relative, resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');
const layers = ['core', 'shell', 'auth', 'chat', 'conversations', 'characters', 'social', 'profile', 'admin', 'app'];
const serviceLayers = ['server', 'records', 'characters', 'demo', 'api'];
// Parts of the console that import nothing from each other, and that its other parts don't import either.
const consoleAreas = ['people', 'models', 'operations'];

/** The path's folders and file name, from `src` or else from the root. */
const segmentsOf = (path) => relative(root, path).replace(/^src./, '').split(/[\\/]/);

/** What belongs to no layer, such as the tests, may import from all. */
const isSameOrLower = (order, from, to) =>
  !order.includes(from) || (order.includes(to) && order.indexOf(to) <= order.indexOf(from));

function mayImport([from, area, ...file], [to, otherArea]) {
  // A test of the service may start all of it.
  const isTest = file.at(-1)?.endsWith('.test.ts');
  if (from === 'local-backend')
    return to === 'core' || (to === from && (isTest || isSameOrLower(serviceLayers, area, otherArea)));
  if (from === 'admin' && to === 'admin') return !consoleAreas.includes(otherArea) || area === otherArea;
  return isSameOrLower(layers, from, to);
}

function check(context, source) {
  const path = source?.value;
  if (typeof path !== 'string' || !/^[.#]/.test(path)) return;
  const from = segmentsOf(context.filename);
  const to = path[0] === '#' ? path.slice(1).split('/') : segmentsOf(resolve(dirname(context.filename), path));
  if (!mayImport(from, to))
    context.report({ node: source, message: `${from.join('/')} may not import ${to.join('/')}.` });
  const isCode = source.parent.importKind !== 'type';
  if (from[0] === 'local-backend' && to[0] === 'core' && isCode)
    context.report({ node: source, message: 'local-backend imports only types from src/core.' });
}

const kinds = ['ImportDeclaration', 'ImportExpression', 'ExportNamedDeclaration', 'ExportAllDeclaration'];
const create = (context) => Object.fromEntries(kinds.map((kind) => [kind, (node) => check(context, node.source)]));
export default { meta: { name: 'layers' }, rules: { imports: { create } } };
