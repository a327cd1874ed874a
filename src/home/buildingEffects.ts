import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { readProps } from '../core/readProps';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { BuildingId } from './BuildingId';

/** The tables contain the production for 100 seconds. This factor converts it to the production per hour. */
const PER_HOUR = 36;
/** Kinds of effects in the column `param` of the building levels. */
const EffectKind = {
  /** A bonus for the city, such as more production. */
  CITY: D.BUILD_UPLEVEL_PARAM_PROPERTYS,
  /** A bonus for all heroes. */
  HEROES: D.BUILD_UPLEVEL_PARAM_PROPERTY,
  /** A text without numbers. */
  TEXT: D.BUILD_UPLEVEL_PARAM_LANGUAGE,
  /** The number of heroes who can live in the building. */
  RESIDENTS: D.BUILD_UPLEVEL_PARAM_STATIONED_NUM,
} as const;
const SIDE_BY_SIDE = '      ';

interface Effect {
  /** A value of `EffectKind`. */
  kind: number;
  key: string;
  name: string;
  /** Percentage bonus in ten-thousandths. */
  share: number;
  flat: number;
  /** Complete text of an effect without numbers; empty for all others. */
  text: string;
}

function effectsOf(buildId: number, level: number): Effect[] {
  return splitList(TemplateReader.getBuildLevelById(buildId, level)?.param).flatMap((entry) => {
    const separator = entry.indexOf(':');
    const kind = Number(entry.slice(0, separator));
    const value = entry.slice(separator + 1);
    if (kind === EffectKind.TEXT)
      return [
        {
          kind,
          key: 'language',
          name: '',
          share: 0,
          flat: 0,
          text: TemplateReader.getLanguageById(Number(value) as TextId),
        },
      ];
    if (kind !== EffectKind.CITY && kind !== EffectKind.HEROES) return [];
    const name = TemplateReader.getPropertyToNameEx(value);
    return readProps(value).map(({ key, share, flat }) => ({ kind, key, name, share, flat, text: '' }));
  });
}

const isProduction = (key: string) => key.startsWith(D.PROPENTY_S_TYPE_M) && key !== D.PROPENTY_TYPE_MAXHP;

function textOf({ key, name, share, flat, text }: Effect): string {
  if (text) return text;
  if (share > 0) return `${name} +${share / 100}%`;
  return isProduction(key)
    ? `${name} +${ComFunConfig.frameValue(flat * PER_HOUR)}/${TemplateReader.getLanguageById(Text.HOUR)}`
    : `${name} +${ComFunConfig.frameValue(flat)}`;
}

/** Effects of a level by kind, without the bonuses for heroes. */
export function decodeLevel(buildId: number, level: number) {
  const result: {
    type?: number;
    propertys: Record<string, { type: string; percentageValue: number; fixedValue: number }>;
    language?: { languageID: number };
    stationed?: { stationedNum: number };
  } = { propertys: {} };
  for (const entry of splitList(TemplateReader.getBuildLevelById(buildId, level)?.param)) {
    const separator = entry.indexOf(':');
    const type = Number(entry.slice(0, separator));
    const value = entry.slice(separator + 1);
    result.type = type;
    if (type === EffectKind.CITY) {
      for (const { key, share, flat } of readProps(value))
        result.propertys[key] = { type: key, percentageValue: share, fixedValue: flat };
    } else if (type === EffectKind.TEXT) {
      result.language = { languageID: Number(value) };
    } else if (type === EffectKind.RESIDENTS) {
      result.stationed = { stationedNum: Number(value) };
    }
  }
  return result;
}

const boomOf = (buildId: number, level: number): number => TemplateReader.getBuildLevelById(buildId, level)?.boom ?? 0;

const prosperity = (buildId: number, level: number) =>
  `${TemplateReader.getLanguageById(Text.PROSPERITY)} +${boomOf(buildId, level)}`;

/** Texts for the effects of a level, prosperity first. */
export const effectTexts = (buildId: number, level: number): string[] => [
  prosperity(buildId, level),
  ...effectsOf(buildId, level).map(textOf),
];

/**
 * Effects of a level as the text of a table cell. Capacities of the warehouse are in two columns, bonuses for heroes
 * side by side, and all others on separate lines.
 */
export function effectCell(buildId: number, level: number): string {
  return effectsOf(buildId, level).reduce((text, effect, i) => {
    const isNewLine =
      buildId === BuildingId.WAREHOUSE
        ? i % 2 === 0
        : buildId === BuildingId.BARRACKS || effect.kind === EffectKind.CITY;
    return `${text}${!text ? '' : isNewLine ? '\n' : SIDE_BY_SIDE}${textOf(effect)}`;
  }, '');
}

const isSame = (a: Effect, b: Effect) => a.kind === b.kind && a.key === b.key;

/**
 * Effects that the next level changes: their current and their next values. At the top level, both lists contain all
 * current effects.
 */
export function effectChanges(buildId: number, level: number): [now: string[], next: string[]] {
  const now = effectTexts(buildId, level);
  if (!TemplateReader.getBuildLevelById(buildId, level + 1)) return [now, now];
  const [before, after] = [level, level + 1].map((lv) => effectsOf(buildId, lv));
  const changed = after.filter((effect) => !now.includes(textOf(effect)));
  const replaced = before.filter((old) => changed.some((effect) => isSame(effect, old))).map(textOf);
  const nothingYet = after.filter(({ key, share }) => !level && !share && isProduction(key));
  const isRicher = boomOf(buildId, level) !== boomOf(buildId, level + 1);
  const rises = (lv: number) => (isRicher ? [prosperity(buildId, lv)] : []);
  return [
    level || isRicher ? [...rises(level), ...replaced] : nothingYet.map((effect) => textOf({ ...effect, flat: 0 })),
    [...rises(level + 1), ...changed.map(textOf)],
  ];
}

/** Texts for what a level adds to the level before. */
export function effectGains(buildId: number, level: number): string[] {
  const before = effectsOf(buildId, level - 1);
  return effectsOf(buildId, level).flatMap((effect) => {
    const previous = before.find((one) => isSame(effect, one));
    const share = effect.share - (previous?.share ?? 0);
    const flat = effect.flat - (previous?.flat ?? 0);
    return effect.text || share > 0 || flat > 0 ? [textOf({ ...effect, share, flat })] : [];
  });
}
