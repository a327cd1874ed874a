import { GameConfig } from './GameConfig';

/** Fonts and name lengths by language. */
export class LanguageConfig {
  static readonly PLAYER_NAME_LENGTH_MIN = 2;
  private static _inst: LanguageConfig | null = null;

  static get inst(): LanguageConfig {
    return (LanguageConfig._inst ??= new LanguageConfig());
  }

  private readonly fonts: Record<string, [string, string]> = {
    [GameConfig.LanguageVersion_ZH_CN]: ['FZCuYuan-M03S', 'alibaba puhuiti heavy'],
    [GameConfig.LanguageVersion_ZH_HK]: ['HanWangMingBlack', 'hanwangzonyi'],
    [GameConfig.LanguageVersion_ES_ES]: ['Calibri', 'Calibri'],
  };

  static get PLAYER_NAME_LENGTH_MAX(): number {
    return GameConfig.language === GameConfig.LanguageVersion_ES_ES ? 14 : 7;
  }

  getDefalutFont(): string {
    return this.fonts[GameConfig.language]?.[0] ?? '';
  }

  getSecFont(): string {
    return this.fonts[GameConfig.language]?.[1] ?? '';
  }
}
