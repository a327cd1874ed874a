import { filesOf, readTable, type TableSchema } from './tables';

// Writes what the compiler and the client must know about the tables: the types of their rows, and their columns of numbers.

const NUMBER_TYPES = new Set(['int', 'number']);
/** Tables whose row ids become types, so that code with an unknown id does not compile. */
const NAMED_ROWS = ['LANGUAGE', 'GAMECONFIG', 'GUIDE'];

const typeOf = (type: string): string =>
  type === 'language' ? 'TextId' : NUMBER_TYPES.has(type) || type.startsWith('id:') ? 'number' : 'string';

/**
 * Writes the types of all table rows, so that code with an unknown column or table does not compile. `TableIds` has the
 * row ids of a few tables whose ids the code uses.
 */
export function declareRows(schema: Record<string, TableSchema>): string {
  const lines = [
    '// Written by the content build.',
    "import type { TextId } from '../core/texts';",
    '',
    "declare module '../core/TableRows' {",
  ];
  lines.push('  interface TableIds {');
  for (const name of NAMED_ROWS)
    // Each id has a line of its own. Otherwise a search for an id would print all of them.
    lines.push(`    ${name}:`, ...readTable(schema[name].file).data.map(([id]) => `      | ${id}`), '    ;');
  lines.push('  }', '  interface TableRows {');
  for (const [name, table] of Object.entries(schema)) {
    lines.push(`    ${JSON.stringify(name)}: {`);
    for (const [column, { type }] of Object.entries(columnsOf(schema, table))) {
      lines.push(`      ${JSON.stringify(column)}: ${typeOf(type)};`);
    }
    lines.push('    };');
  }
  lines.push('  }', '', '  interface TableFiles {');
  for (const [file, name] of filesOf(schema))
    lines.push(`    ${JSON.stringify(file)}: TableRows[${JSON.stringify(name)}];`);
  lines.push('  }', '}', '');
  return lines.join('\n');
}

const columnsOf = (schema: Record<string, TableSchema>, table: TableSchema) => ({
  ...(table.like ? schema[table.like]?.columns : {}),
  ...table.columns,
});

/** The columns that hold numbers, by file. Table archives from other sources may hold these numbers as texts. */
export function numberColumns(schema: Record<string, TableSchema>): string {
  const lines = [...filesOf(schema)].map(([file, name]) => {
    const numbers = Object.entries(columnsOf(schema, schema[name])).filter(([, { type }]) => typeOf(type) !== 'string');
    return `  ${JSON.stringify(file)}: ${JSON.stringify(numbers.map(([column]) => column).join(' '))},`;
  });
  return `// Written by the content build.\nexport const NUMBER_COLUMNS: Record<string, string> = {\n${lines.join('\n')}\n};\n`;
}
