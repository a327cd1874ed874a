import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { readProps } from '../../core/readProps';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { BuildingId } from '../BuildingId';

// What the levels of buildings bring, as texts for the windows of the city. `effectTexts` lists the effects of a level,
// `effectCell` does so in a single text, `effectChanges` compares them with the next level, and `effectGains` names only
// the difference. Prosperity has a column of its own in the table, so it is no `Effect`.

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
/** Separator between two effects on the same line. */
const GAP = '      ';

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

/** The entries "kind:value" in the column `param` of a building level, for example "3:702915,1:bt_100_0". */
const paramsOf = (buildId: number, level: number) =>
  splitList(TemplateReader.getBuildLevelById(buildId, level)?.param).map((entry) => {
    const separator = entry.indexOf(':');
    return { kind: Number(entry.slice(0, separator)), value: entry.slice(separator + 1) };
  });

/** Effects of a building level that the player can see: its texts and its bonuses. */
function effectsOf(buildId: number, level: number): Effect[] {
  return paramsOf(buildId, level).flatMap(({ kind, value }): Effect[] => {
    if (kind === EffectKind.TEXT) {
      const text = TemplateReader.getLanguageById(Number(value) as TextId);
      return [{ kind, key: 'language', name: '', share: 0, flat: 0, text }];
    }
    const isBonus = kind === EffectKind.CITY || kind === EffectKind.HEROES;
    if (!isBonus) return [];
    const name = TemplateReader.getPropertyToNameEx(value);
    return readProps(value).map(({ key, share, flat }) => ({ kind, key, name, share, flat, text: '' }));
  });
}

/** Keys of production begin with "m", for example "mfood". So does the key of the heroes' health. */
const isProduction = (key: string) => key.startsWith(D.PROPENTY_S_TYPE_M) && key !== D.PROPENTY_TYPE_MAXHP;

/** An effect as the player reads it, such as "Food +120/h". */
function textOf({ key, name, share, flat, text }: Effect): string {
  if (text) return text;
  if (share > 0) return `${name} +${share / 100}%`;
  return isProduction(key)
    ? `${name} +${ComFunConfig.frameValue(flat * PER_HOUR)}/${TemplateReader.getLanguageById(Text.HOUR)}`
    : `${name} +${ComFunConfig.frameValue(flat)}`;
}

/**
 * Effects of a building level for calculations, not for texts: the bonuses for the city by their keys, the id of a text,
 * and a number of residents. The bonuses for heroes are left out. `type` is the kind of the last effect.
 */
export function decodeLevel(buildId: number, level: number) {
  const params = paramsOf(buildId, level);
  const effects: {
    type?: number;
    propertys: Record<string, { type: string; percentageValue: number; fixedValue: number }>;
    language?: { languageID: number };
    stationed?: { stationedNum: number };
  } = { type: params.at(-1)?.kind, propertys: {} };
  for (const { kind, value } of params) {
    if (kind === EffectKind.CITY) {
      for (const { key, share, flat } of readProps(value))
        effects.propertys[key] = { type: key, percentageValue: share, fixedValue: flat };
    } else if (kind === EffectKind.TEXT) {
      effects.language = { languageID: Number(value) };
    } else if (kind === EffectKind.RESIDENTS) {
      effects.stationed = { stationedNum: Number(value) };
    }
  }
  return effects;
}

const boomOf = (buildId: number, level: number): number => TemplateReader.getBuildLevelById(buildId, level)?.boom ?? 0;

const prosperity = (buildId: number, level: number) =>
  `${TemplateReader.getLanguageById(Text.PROSPERITY)} +${boomOf(buildId, level)}`;

/** Texts for the effects of a level, prosperity first. */
export const effectTexts = (buildId: number, level: number): string[] => [
  prosperity(buildId, level),
  ...effectsOf(buildId, level).map(textOf),
];

/** Effects of a level as the text of a table cell. */
export function effectCell(buildId: number, level: number): string {
  return effectsOf(buildId, level)
    .map((effect, index) => (index ? separatorBefore(effect, index, buildId) : '') + textOf(effect))
    .join('');
}

function separatorBefore({ kind }: Effect, index: number, buildId: number): string {
  // The warehouse has many capacities: show them in two columns.
  if (buildId === BuildingId.WAREHOUSE) return index % 2 === 0 ? '\n' : GAP;
  if (buildId === BuildingId.BARRACKS) return '\n';
  // Bonuses for the city have a line each, those for heroes are side by side.
  return kind === EffectKind.CITY ? '\n' : GAP;
}

const isSame = (a: Effect, b: Effect) => a.kind === b.kind && a.key === b.key;

/**
 * Effects that the next level changes: their present and their next values. At the top level, both lists contain all
 * present effects.
 */
export function effectChanges(buildId: number, level: number): [present: string[], next: string[]] {
  const presentTexts = effectTexts(buildId, level);
  const isTopLevel = !TemplateReader.getBuildLevelById(buildId, level + 1);
  if (isTopLevel) return [presentTexts, presentTexts];

  // The effects that the next level adds or changes, and the present values of those that it changes.
  const nextEffects = effectsOf(buildId, level + 1);
  const changed = nextEffects.filter((effect) => !presentTexts.includes(textOf(effect)));
  const replaced = effectsOf(buildId, level).filter((old) => changed.some((next) => isSame(next, old)));
  const [textsBefore, textsAfter] = [replaced.map(textOf), changed.map(textOf)];

  const changesProsperity = boomOf(buildId, level) !== boomOf(buildId, level + 1);
  if (changesProsperity)
    return [
      [prosperity(buildId, level), ...textsBefore],
      [prosperity(buildId, level + 1), ...textsAfter],
    ];
  // A building that does not stand yet produces nothing, which is shown as "Food +0/h".
  const isNewBuilding = !level;
  return [isNewBuilding ? productionBefore(nextEffects) : textsBefore, textsAfter];
}

/** What a new building produces before it stands, such as "Food +0/h". */
const productionBefore = (effects: Effect[]): string[] =>
  effects.filter(({ key, share }) => !share && isProduction(key)).map((effect) => textOf({ ...effect, flat: 0 }));

/** Texts for what a level adds to the level before, such as "Food +20/h". */
export function effectGains(buildId: number, level: number): string[] {
  const previousEffects = effectsOf(buildId, level - 1);
  return effectsOf(buildId, level).flatMap((effect) => {
    const previous = previousEffects.find((old) => isSame(effect, old));
    const share = effect.share - (previous?.share ?? 0);
    const flat = effect.flat - (previous?.flat ?? 0);
    // An effect that is only a text has no numbers to compare.
    const isGain = effect.text || share > 0 || flat > 0;
    return isGain ? [textOf({ ...effect, share, flat })] : [];
  });
}
