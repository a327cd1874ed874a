import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { readProps } from '../core/readProps';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';

/** Production stands in the tables for a hundred seconds. */
const PER_HOUR = 36;

interface Effect {
  key: string;
  name: string;
  /** In ten-thousandths. */
  share: number;
  flat: number;
  /** Instead of numbers. */
  text: string;
}

function effectsOf(buildId: number, level: number): Effect[] {
  return splitList(TemplateReader.getBuildLevelById(buildId, level)?.param).flatMap((entry) => {
    const at = entry.indexOf(':');
    const [kind, value] = [Number(entry.slice(0, at)), entry.slice(at + 1)];
    if (kind === D.BUILD_UPLEVEL_PARAM_LANGUAGE)
      return [
        { key: value, name: '', share: 0, flat: 0, text: TemplateReader.getLanguageById(Number(value) as TextId) },
      ];
    if (kind !== D.BUILD_UPLEVEL_PARAM_PROPERTYS && kind !== D.BUILD_UPLEVEL_PARAM_PROPERTY) return [];
    const [{ key, share, flat }] = readProps(value);
    return [{ key, name: TemplateReader.getPropertyToNameEx(value), share, flat, text: '' }];
  });
}

const isProduction = (key: string) => key.startsWith(D.PROPENTY_S_TYPE_M) && key !== D.PROPENTY_TYPE_MAXHP;

function textOf({ key, name, share, flat, text }: Effect): string {
  if (text) return text;
  if (share > 0) return `${name}+${share / 100}%`;
  return isProduction(key)
    ? `${name}+${ComFunConfig.frameValue(flat * PER_HOUR)}/${TemplateReader.getLanguageById(Text.HOUR)}`
    : `${name}+${ComFunConfig.frameValue(flat)}`;
}

export const boomOf = (buildId: number, level: number): number =>
  TemplateReader.getBuildLevelById(buildId, level)?.boom ?? 0;

const prosperity = (buildId: number, level: number) =>
  `${TemplateReader.getLanguageById(Text.PROSPERITY)}+${boomOf(buildId, level)}`;

/** What a level brings, its prosperity first. */
export const effectTexts = (buildId: number, level: number): string[] => [
  prosperity(buildId, level),
  ...effectsOf(buildId, level).map(textOf),
];

/** What the next level changes: as it is now, and as it will be. At the top both are what there is. */
export function effectChanges(buildId: number, level: number): [now: string[], next: string[]] {
  const now = effectTexts(buildId, level);
  if (!TemplateReader.getBuildLevelById(buildId, level + 1)) return [now, now];
  const [before, after] = [level, level + 1].map((lv) => effectsOf(buildId, lv));
  const changed = after.filter((effect) => !now.includes(textOf(effect)));
  const replaced = before.filter(({ key }) => changed.some((effect) => effect.key === key)).map(textOf);
  const nothingYet = after.filter(({ key, share }) => !level && !share && isProduction(key));
  return [
    level ? [now[0], ...replaced] : nothingYet.map((effect) => textOf({ ...effect, flat: 0 })),
    [prosperity(buildId, level + 1), ...changed.map(textOf)],
  ];
}

/** By how much a level is better than the one before it. */
export function effectGains(buildId: number, level: number): string[] {
  const before = effectsOf(buildId, level - 1);
  return effectsOf(buildId, level).flatMap((effect) => {
    const old = before.find(({ key, text }) => key === effect.key && !text);
    const [share, flat] = [effect.share - (old?.share ?? 0), effect.flat - (old?.flat ?? 0)];
    return effect.text || share > 0 || flat > 0 ? [textOf({ ...effect, share, flat })] : [];
  });
}
