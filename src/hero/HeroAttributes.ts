/*
 * Adds up what level, training, fates, stars, talents and skills give a hero, and turns the
 * difference between two such totals into lines of text. Totals come in two shapes that must not
 * be mixed: getHeroFightingDetaAttr holds flat values beside factors that start at 1, while the
 * maximum and its partial sums hold flat values alone. The first shape is built through addTo, the
 * second through flat and addValues. Template rows supply the numbers, and PROPERTIES decides
 * which attributes appear in a change, in what order and whether as percentages.
 */
import { type Attributes, parseAttributes } from '../core/attr';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import type { HeroDataClass } from './HeroDataClass';
import { HeroLabels } from './HeroLabels';
import { TRAINING_SLOTS } from './rules';

type Id = number | string;
/**
 * Attribute key to number. Totals with factors use the same type, so a key that ends in PER holds
 * a multiplier, not an amount.
 */
type Values = Record<string, number>;
/** Attribute, language id of its name, and 1 when it is a share of ten thousand. */
type PropertyRow = readonly [key: string, language: number, share?: number];

export interface ChangeLine {
  /**
   * The finished text, name and amount joined by a colon; the sign is left out and shows in
   * moveType alone when two states are compared.
   */
  des: string;
  /** 0 a gain, 1 a loss. */
  moveType: number;
}

/**
 * Entries of heroYuan after the third add nothing.
 */
const FATES = 3;
const PER = GameDataConfig.PROPERTY_VALUE_TYPE_PERCENTAGE;
/**
 * The order here is the order of the change lines. A row without its third element counts as not
 * being a share, just like one with 0.
 */
const PROPERTIES: readonly PropertyRow[] = [
  ['atk', 103001, 0],
  ['def', 103002],
  ['maxhp', 103003],
  ['crit', 103004, 0],
  ['decrit', 103006, 0],
  ['hit', 105074, 0],
  ['dodge', 103011, 0],
  ['spd', 103012, 0],
  ['atkspd', 103013, 0],
  ['pcount_QinHuang', 105295, 0],
  ['p', 800141, 0],
  ['pspd_QinHuang', 105169, 0],
  ['h_QinHuang', 103023, 0],
  ['dedmg', 103024, 0],
  ['dmg', 103025, 0],
  ['bdmg', 103015, 1],
  ['debdmg', 103016, 1],
  ['critdmgup', 103026, 1],
  ['decritdmg', 103027, 1],
  ['bdmgb', 103028, 1],
  ['debdmgb', 103029, 1],
];

/** What each source adds to a hero's attributes, and the lines that tell of a change. */
export class HeroAttributes extends HeroLabels {
  /** Attributes that show as percentages. */
  static readonly newPropByPercent: Readonly<Record<string, number>> = Object.fromEntries(
    PROPERTIES.filter(([, , share]) => share).map(([key]) => [key, 1]),
  );

  static get newProp(): readonly PropertyRow[] {
    return PROPERTIES;
  }

  static getNewProp(): readonly PropertyRow[] {
    return PROPERTIES;
  }

  /**
   * Builds a new record with a language lookup per attribute at each read, so keep the result when
   * several names are needed.
   */
  static get newPropByName(): Record<string, string> {
    return Object.fromEntries(PROPERTIES.map(([key, language]) => [key, TemplateReader.getLanguageById(language)]));
  }

  /**
   * Returns the name itself, not its id. Keys outside PROPERTIES fall back to the name that the
   * templates know.
   */
  static getLgIDbyNameText(key: string): string {
    const language = PROPERTIES.find(([known]) => known === key)?.[1];
    return language ? TemplateReader.getLanguageById(language) : TemplateReader.getPropertyToName(key);
  }

  /** Value i belongs to key i. */
  static refreshProps(
    keys: readonly string[],
    values: readonly (bigint | number)[],
    hero: { attributes: Values },
  ): void {
    // Overwrites instead of adding, so values must be complete amounts. Values without a matching
    // key are dropped.
    values.forEach((value, i) => {
      if (keys[i]) hero.attributes[keys[i]] = num(value);
    });
  }

  // Tops of the tracks

  static getMaxRank(): number {
    // Ranks count from 1, so the number of upgrade rows is also the top rank.
    return TemplateReader.getTemplateArray(TemplateReader.HEROUPGRADE).length;
  }

  // Sums by source

  /** Flat values under the attribute, factors under the attribute and "Per". With `mode` 1 only what training gives. */
  static getHeroFightingDetaAttr(heroId: Id, mode = 0): Values {
    const totals: Values = {};
    // The neutral start: flat 0 and factor 1. An unknown hero gets exactly this record, so callers
    // can multiply without testing for him.
    for (const key of SysGameConfig.GAMWE_ATTRIBUTES_TOTAL) Object.assign(totals, { [key]: 0, [key + PER]: 1 });
    const hero = HeroLabels.getHeroById(heroId);
    if (!hero) return totals;
    const add = (text: unknown) => addTo(totals, parseAttributes(String(text ?? '')));
    // Takes key, share, value in this order: atk, 500, 30 adds 0.05 to the factor of atk and 30 to
    // its flat value.
    const addEntry = ([key, share, value]: readonly Id[]) =>
      addTo(totals, { [key]: { Per: (Number(share) || 0) / 10000, base: Number(value) || 0 } });
    if (mode === 0) {
      for (const [key, value] of Object.entries(levelValues(hero.lv))) totals[key] = (totals[key] ?? 0) + value;
    }
    // Training rows are numbered by job and rank: job 2 at rank 3 reads row 2003.
    const training = (rank: number) => TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, 1000 * hero.job + rank);
    // Ranks already left behind count in full, whatever the slot flags say, because those flags
    // describe the current rank.
    for (let rank = 1; rank < hero.rank; rank++) {
      add(TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, rank)?.prop);
      for (const slot of TRAINING_SLOTS) add(training(rank)?.[`prop${slot}`]);
    }
    // The top rank has no training row of its own, so the index stops one below it: with 10 ranks,
    // a hero of rank 10 reads row 9 of his job.
    const current = training(Math.min(hero.rank, HeroAttributes.getMaxRank() - 1));
    for (const slot of TRAINING_SLOTS) if (hero[`equ${slot}Valid`] === 1) add(current?.[`prop${slot}`]);
    if (mode !== 0) return totals;

    const template = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    // A fate gives the group of its present level alone, not the sum of the lower ones: level 2
    // takes the second part between the bars. Levels outside 1 to HERO_MAX_FATE_LENGTH are
    // skipped.
    for (const fate of splitList(template?.heroYuan).slice(0, FATES)) {
      const level = HeroLabels.getHeroFateLv(fate);
      if (level < 1 || level > GameDataConfig.HERO_MAX_FATE_LENGTH) continue;
      const group =
        String(TemplateReader.getTemplateById(TemplateReader.HEROYUAN, fate)?.prop ?? '').split('|')[level - 1] ?? '';
      for (const entry of splitList(group)) addEntry(entry.split('_'));
    }
    add(TemplateReader.getTemplateById(TemplateReader.HEROSTAR, hero.star)?.prop);
    // Talent positions that occur as keys here are left out of the attribute sum below.
    const withSkill = ComFunConfig.strTalentToObject(String(template?.talentSkill ?? ''));
    for (let site = 1; site <= hero.talentSite; site++) {
      if (!(site in withSkill)) add(TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, site)?.prop);
    }
    // FSkId and FSkLv run in parallel. A skill counts when its level is above 0 and its row
    // changes attributes under no condition; all others are passed over.
    hero.FSkId.forEach((skill, i) => {
      const row = hero.FSkLv[i] > 0 ? TemplateReader.getTemplateById(TemplateReader.SKILL, skill) : undefined;
      if (Number(row?.type) !== 3 || row?.judge !== 'none' || row.action !== 'changeprop') return;
      addEntry(HeroLabels.getSkillAttributes(skill, hero.FSkLv[i]));
    });
    return totals;
  }

  /**
   * Adds the hero's own row to the values at the highest level and star, all talents and all
   * training. Fates, skills and factors are not part of it, so it isn't comparable with
   * getHeroFightingDetaAttr.
   */
  static getHeroMaxProp(heroId: Id): Values {
    const template = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!template) return {};
    return sum([
      HeroAttributes.getItProp(template),
      levelValues(SysGameConfig.HERO_LV_MAX),
      HeroAttributes.starSpecialP(
        TemplateReader.getTemplateById(TemplateReader.HEROSTAR, SysGameConfig.HERO_MAX_STAR) ?? {},
      ),
      HeroAttributes.talentSpeciaP(),
      HeroAttributes.trianProp(template.job),
    ]);
  }

  /** All ranks and slots of a job. */
  static trianProp(job: Id): Values {
    const totals: Values = {};
    const most = HeroAttributes.getMaxRank();
    for (let rank = 1; rank <= most; rank++) {
      // Training rows end one rank before the upgrade rows: with 10 ranks, 9 training rows and 10
      // upgrade rows are added.
      if (rank < most)
        HeroAttributes.getSeverProps(
          TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, 1000 * Number(job) + rank) ?? {},
          TRAINING_SLOTS.length,
          totals,
        );
      addValues(
        totals,
        HeroAttributes.getItProp(TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, rank) ?? {}),
      );
    }
    return totals;
  }

  /** The flat attributes of a hero, or of a row that has an attribute text or columns of its own. */
  static getItProp(source: object): Values {
    // The first form present wins: a record of attributes, then a text, then columns. The record
    // is copied, so changing the result leaves the hero alone.
    const { attributes, prop } = source as { attributes?: Values; prop?: string };
    if (attributes) return { ...attributes };
    if (prop !== undefined) return flat(prop);
    const columns = source as Record<string, unknown>;
    return Object.fromEntries(
      ['atk', 'def', 'maxhp'].filter((key) => Number(columns[key])).map((key) => [key, Number(columns[key])]),
    );
  }

  /**
   * Adds into the totals passed in and returns that same object. Slots count from 1, and a missing
   * column adds nothing.
   */
  static getSeverProps(row: object, slots: number, totals: Values): Values {
    for (let slot = 1; slot <= slots; slot++) addValues(totals, flat((row as Record<string, unknown>)[`prop${slot}`]));
    return totals;
  }

  static starSpecialP(row: object): Values {
    return flat((row as { prop?: string }).prop);
  }

  static talentSpeciaP(): Values {
    return sum(TemplateReader.getTemplateArray(TemplateReader.HEROTALENTLV).map((row) => flat(row.prop)));
  }

  static getTempleData(row: object): Values {
    return HeroAttributes.getItProp(row);
  }

  /**
   * Totals handed in are changed in place; without them each call starts a new record.
   */
  static getPropObj(texts: readonly string[], totals: Values = {}): Values {
    for (const text of texts) addValues(totals, flat(text));
    return totals;
  }

  /** Name, share in per cent ("" for none) and flat value. */
  static parseProp(text: string): [name: string, percentage: string, value: number] {
    // "atk_500_30" gives the name of atk, "5" and 30, since shares are stored in ten-thousandths.
    const [key, share, value] = String(text).split('_');
    return [
      HeroAttributes.getLgIDbyNameText(key),
      Number(share) ? String(Number(share) / 100) : '',
      Number(value) || 0,
    ];
  }

  /** A further factor of an attribute, which only some heroes have. */
  static getDifAddAtrbutte(key: string, hero: Pick<HeroDataClass, 'attributes'>): number {
    // A stored 500 gives 1.05, and an absent entry gives 1, which leaves the attribute unchanged.
    return 1 + (hero.attributes[GameDataConfig.PROPERTY_VALUE_TYPE_DIF + key] ?? 0) / 10000;
  }

  // What has changed

  /** With a `mode` other than 0 the new values themselves. */
  static getAttributeChange(
    now: Values,
    before: Values,
    _power = 0,
    _oldPower = 0,
    mode = 0,
    percentMode = 0,
  ): ChangeLine[] {
    const lines: ChangeLine[] = [];
    for (const [key, language] of PROPERTIES) {
      // An attribute missing on either side counts as 0, so one that has just appeared shows its
      // whole value as a gain.
      const value = mode === 0 ? (now[key] ?? 0) - (before[key] ?? 0) : (now[key] ?? 0);
      if (!value) continue;
      const amount = mode === 0 ? Math.abs(value) : value;
      // Percentages are in ten-thousandths: 250 shows as 2.5%. With percentMode 1 this goes for
      // all attributes, including those that are normally flat.
      const asPercent = percentMode === 1 || !!HeroAttributes.newPropByPercent[key];
      const name =
        asPercent && percentMode !== 1
          ? HeroAttributes.getLgIDbyNameText(key)
          : TemplateReader.getLanguageById(language);
      lines.push({
        des: `${name}:${asPercent ? `${(amount / 100).toFixed(1)}%` : ComFunConfig.frameValue(amount)}`,
        moveType: mode === 0 && value < 0 ? 1 : 0,
      });
    }
    return lines.sort(HeroAttributes.sortType);
  }

  /** Gains first. */
  static sortType(this: void, a: ChangeLine, b: ChangeLine): number {
    // Equal types compare as 0, and the sort is stable, so gains and losses each keep the order of
    // PROPERTIES.
    return a.moveType - b.moveType;
  }

  /** Floats the changes over the hero window; elsewhere nobody sees them. */
  static getAttributeTips(
    now: Values | null | undefined,
    before: Values,
    power = 0,
    oldPower = 0,
    mode = 0,
    percentMode = 0,
  ): void {
    const { PanelManage } = ManageBasis;
    if (!now || !PanelManage.IsPanelShow(PanelManageIdx.HERO_CAMP_UI)) return;
    const aryItem = HeroAttributes.getAttributeChange(now, before, power, oldPower, mode, percentMode);
    if (!aryItem.length) return;
    // With the HERO_WUSHENG panel open, or without the anchor in the window, the text starts at
    // the middle of the stage, 100 lower.
    const anchor = PanelManage.IsPanelShow(PanelManageIdx.HERO_WUSHENG)
      ? null
      : PanelManage.getPanelById(PanelManageIdx.HERO_CAMP_UI, false)?.m_comBase?.findChild('g_attr_pos');
    const { x, y } = anchor?.localToStage() ?? { x: stage.width / 2, y: stage.height / 2 + 100 };
    CommonLabelController.addController({ strConName: 'Com_FloatText', strTxName: 'up', mapParam: { aryItem }, x, y });
  }
}

/**
 * A level without a row gives three zeros, so sums stay numeric.
 */
function levelValues(level: number): Values {
  const { atk, def, maxhp } = TemplateReader.getTemplateById(TemplateReader.HEROLV, level) ?? {
    atk: 0,
    def: 0,
    maxhp: 0,
  };
  return { atk: Number(atk), def: Number(def), maxhp: Number(maxhp) };
}

/**
 * Keeps the flat part and drops each factor.
 */
function flat(text: unknown): Values {
  return Object.fromEntries(Object.entries(parseAttributes(String(text ?? ''))).map(([key, { base }]) => [key, base]));
}

/**
 * Changes the first record. Missing keys start at 0, which is wrong for factors; those go through
 * addTo.
 */
function addValues(totals: Values, more: Values): void {
  for (const [key, value] of Object.entries(more)) totals[key] = (totals[key] ?? 0) + value;
}

function sum(lists: readonly Values[]): Values {
  const totals: Values = {};
  for (const list of lists) addValues(totals, list);
  return totals;
}

/**
 * Factors add up and don't multiply: shares of 0.05 and 0.1 give 1.15.
 */
function addTo(totals: Values, attributes: Attributes): void {
  for (const [key, { Per, base }] of Object.entries(attributes)) {
    totals[key] = (totals[key] ?? 0) + base;
    totals[key + PER] = (totals[key + PER] ?? 1) + Per;
  }
}
