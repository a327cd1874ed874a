/*
 * Chooses fonts and the longest player name by `GameConfig.language`, which is read at each call
 * and not stored here.
 */
import { GameConfig } from './GameConfig';

const CHINESE: readonly string[] = [GameConfig.LanguageVersion_ZH_CN, GameConfig.LanguageVersion_ZH_HK];

/** Fonts and name lengths by language. */
export class LanguageConfig {
  static readonly PLAYER_NAME_LENGTH_MIN = 2;
  private static _inst: LanguageConfig | null = null;

  static get inst(): LanguageConfig {
    return (LanguageConfig._inst ??= new LanguageConfig());
  }

  /**
   * `getDefalutFont` returns the first font of a pair, `getSecFont` the second. For a language
   * without a pair, both return an empty string.
   */
  private readonly fonts: Record<string, [string, string]> = {
    [GameConfig.LanguageVersion_ZH_CN]: ['FZCuYuan-M03S', 'alibaba puhuiti heavy'],
    [GameConfig.LanguageVersion_ZH_HK]: ['HanWangMingBlack', 'hanwangzonyi'],
    [GameConfig.LanguageVersion_ES_ES]: ['Calibri', 'Calibri'],
  };

  /**
   * 7 for both Chinese versions, 14 for any other language.
   */
  static get PLAYER_NAME_LENGTH_MAX(): number {
    return CHINESE.includes(GameConfig.language) ? 7 : 14;
  }

  getDefalutFont(): string {
    return this.fonts[GameConfig.language]?.[0] ?? '';
  }

  getSecFont(): string {
    return this.fonts[GameConfig.language]?.[1] ?? '';
  }
}
