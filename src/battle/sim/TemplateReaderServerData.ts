import { BattleTemplate } from './BattleTemplate';

/** The tables that a run outside the client starts with, as texts by file name. */
export class TemplateReaderServerData {
  static readonly DATA_NAME_ARR: readonly string[] = Object.values(BattleTemplate.TABLES);
  static readonly DATA: Record<string, string> = {};
  /** Set by whoever holds the table files. */
  static read: ((name: string) => string) | undefined;

  static initData(): void {
    const read = TemplateReaderServerData.read;
    if (!read) return;
    for (const name of TemplateReaderServerData.DATA_NAME_ARR) TemplateReaderServerData.DATA[name] ??= read(name);
  }
}
