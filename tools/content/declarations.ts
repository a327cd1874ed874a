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

/** Declares the children of all components as types, so that a wrong name does not compile. */
export function declareComponents(shapes: Map<string, ShapeOf>, typeOf: (name: string) => string | undefined): string {
  const lines = [
    '// Written by the content build.',
    ...CLASSES.map((name) => `import type { ${name} } from '../engine/ui/${name}';`),
    '',
    "declare module '../engine/ui/UiShapes' {",
    '  interface UiShapes {',
  ];
  const kinds = new Map<string, Set<string>>();
  for (const [name, shape] of [...shapes].sort(([a], [b]) => (a < b ? -1 : 1))) {
    lines.push(`    ${JSON.stringify(name)}: {`, '      children: {');
    for (const [child, type] of Object.entries(shape.children)) {
      const [, holder, component] = /^(component|list):(.*)/.exec(type) ?? [];
      const componentKind = CLASS_BY_TYPE[typeOf(component) ?? ''] ?? 'UiComponent';
      const made = `${componentKind}<${JSON.stringify(component)}>`;
      const kind = holder === 'list' ? 'UiList' : holder ? componentKind : type;
      lines.push(`        ${JSON.stringify(child)}: ${holder === 'list' ? `UiList<${made}>` : holder ? made : type};`);
      kinds.set(child, (kinds.get(child) ?? new Set()).add(kind));
    }
    lines.push(
      '      };',
      `      controllers: ${union(shape.controllers)};`,
      `      transitions: ${union(shape.transitions)};`,
      '    };',
    );
  }
  lines.push('  }', '  interface UiNames {');
  for (const [child, of] of [...kinds].sort(([a], [b]) => (a < b ? -1 : 1)))
    lines.push(`    ${JSON.stringify(child)}: ${[...of].sort().join(' | ')};`);
  lines.push('  }', '}', '');
  return lines.join('\n');
}
