import { BattleTemplate } from './BattleTemplate';

/** Texts of the tables for battles outside the client, by file name. */
export class TemplateReaderServerData {
  static readonly DATA_NAME_ARR: readonly string[] = Object.values(BattleTemplate.TABLES);
  static readonly DATA: Record<string, string> = {};
  /** Reads a table file; set by the program that has the files. */
  static read: ((name: string) => string) | undefined;

  static initData(): void {
    const read = TemplateReaderServerData.read;
    if (!read) return;
    for (const name of TemplateReaderServerData.DATA_NAME_ARR) TemplateReaderServerData.DATA[name] ??= read(name);
  }
}
