import type { ShapeOf } from './elements';

const CLASS_BY_TYPE: Record<string, string> = {
  label: 'UiLabel',
  button: 'UiButton',
  progress: 'UiProgressBar',
  slider: 'UiSlider',
  combo: 'UiComboBox',
};
const CLASSES = [
  'UiButton',
  'UiComboBox',
  'UiComponent',
  'UiGraph',
  'UiGroup',
  'UiImage',
  'UiInput',
  'UiLabel',
  'UiList',
  'UiLoader',
  'UiMovieClip',
  'UiProgressBar',
  'UiRichText',
  'UiSlider',
  'UiText',
  'UiTree',
];

const union = (names: string[]) => (names.length ? names.map((name) => JSON.stringify(name)).join(' | ') : 'never');

/**
 * The class of a child and its full type in TypeScript. If the component "Shop/row" is a button, "component:Shop/row"
 * gives `UiButton<"Shop/row">`, and "list:Shop/row" gives `UiList<UiButton<"Shop/row">>`. `typeOf` returns "button",
 * "slider" or the like for the name of a component.
 */
function childType(
  type: string,
  typeOf: (name: string) => string | undefined,
): Record<'className' | 'fullType', string> {
  const [, holder, component] = /^(component|list):(.*)/.exec(type) ?? [];
  // `type` is a class without a component, such as "UiText".
  if (!holder) return { className: type, fullType: type };
  const className = CLASS_BY_TYPE[typeOf(component) ?? ''] ?? 'UiComponent';
  const fullType = `${className}<${JSON.stringify(component)}>`;
  return holder === 'list' ? { className: 'UiList', fullType: `UiList<${fullType}>` } : { className, fullType };
}

/** Declares the children of all components as types, so that a wrong name does not compile. */
export function declareComponents(shapes: Map<string, ShapeOf>, typeOf: (name: string) => string | undefined): string {
  const lines = [
    '// Written by the content build.',
    ...CLASSES.map((name) => `import type { ${name} } from '../engine/ui/${name}';`),
    '',
    "declare module '../engine/ui/UiShapes' {",
    '  interface UiShapes {',
  ];
  /** The classes that children with the same name have in different components. */
  const classesByName = new Map<string, Set<string>>();
  for (const [name, shape] of [...shapes].sort(([a], [b]) => (a < b ? -1 : 1))) {
    lines.push(`    ${JSON.stringify(name)}: {`, '      children: {');
    for (const [child, type] of Object.entries(shape.children)) {
      const { className, fullType } = childType(type, typeOf);
      lines.push(`        ${JSON.stringify(child)}: ${fullType};`);
      classesByName.set(child, (classesByName.get(child) ?? new Set()).add(className));
    }
    lines.push(
      '      };',
      `      controllers: ${union(shape.controllers)};`,
      `      transitions: ${union(shape.transitions)};`,
      '    };',
    );
  }
  lines.push('  }', '  interface UiNames {');
  for (const [child, classes] of [...classesByName].sort(([a], [b]) => (a < b ? -1 : 1)))
    lines.push(`    ${JSON.stringify(child)}: ${[...classes].sort().join(' | ')};`);
  lines.push('  }', '}', '');
  return lines.join('\n');
}
