import { report } from '../engine/report';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiLoader } from '../engine/ui/UiLoader';
import type { UiObject } from '../engine/ui/UiObject';
import { type Attributes, attributeValue, parseAttributes, propName } from './attr';
import { attributeHelps } from './attributeScope';
import { DAY } from './day';
import { GameDataConfig } from './GameDataConfig';
import { GameLocalStorage } from './GameLocalStorage';
import { distance, getPointLength, isLineIntersectRectangle, IsTwoLineIntersect, triarea2 } from './geometry';
import { showHeroPortrait, type Stance } from './heroPortrait';
import { hostPage } from './hostPage';
import { ManageBasis } from './ManageBasis';
import { buildingName, cityName, itemName } from './names';
import { shortNumber, shortNumberInLanguage } from './numberText';
import { ResConfig } from './ResConfig';
import { showBubble, type BubbleOptions } from './showBubble';
import { splitList, splitPlaces } from './splitList';
import { SysGameConfig } from './SysGameConfig';
import { TemplateReader } from './TemplateReader';
import { Text, type TextId } from './texts';
import { TimeUtil } from './TimeUtil';

interface MissionTitle {
  missiontype: number | string;
  lan: TextId | string;
  /** What the player must do, see `missionTitleValues`. */
  target: string | number;
  /** Title with an amount in colour gold, which some players pay with. */
  lanczbuy?: TextId | string;
}

export interface HorseSkill {
  star: number;
  type: 0;
  skId: number;
  addtype: number;
}

/** Colour of the values in a skill's text. */
const SKILL_COLOR = '#54FFA0';
/** Written for a value of 0, until `formateSkill` removes it with the plus sign beside it. */
const ZERO_MARK = 'sp1';
const MINUTES_AGO_TEXT = 105119;
const HOURS_AGO_TEXT = 105120;
const DAYS_AGO_TEXT = 105122;
const DAYS_HOURS_TEXT = 105677;
const HOURS_MINUTES_TEXT = 105678;
const MINUTES_SECONDS_TEXT = 105679;
const APTITUDE_TEXT = 209019;

/** Pages of the controller `c_KX`: badges of a player's membership on the publishing platform. */
enum MembershipPage {
  NONE,
  MEMBER,
  YEARLY_MEMBER,
  /** The player himself is no member, but could become one. */
  OFFER,
}
/** Kinds of memberships from this one on count. */
const FIRST_MEMBERSHIP = 21;
/** Kinds of memberships from this one on are paid by the year. */
const FIRST_YEARLY_MEMBERSHIP = 23;

/** Grades of heroes and troops, from the lowest. */
const GRADES = ['B', 'A', 'S', 'SS', 'SSS'];

// Kinds of missions (`missiontype`) whose title shows a name or a converted value instead of the number in `target`.
const CITY_MISSIONS = [2, 10];
const STAGE_MISSION = 3;
const BUILDING_MISSION = 5;
const FIELD_ELEMENT_MISSION = 7;
const ITEM_MISSION = 8;
const DURATION_MISSIONS = [31, 32, 33];
const HERO_GRADE_MISSIONS = [38, 39];
const PAYMENT_MISSION = 41;

/** Formats numbers, table texts and server texts for display, and splits such texts into their parts. */
export class ComFunConfig {
  // Filling values into texts

  static formate(text: string, ...values: unknown[]): string {
    return TemplateReader.formate2(text, values.length === 1 && Array.isArray(values[0]) ? values[0] : values);
  }

  static formate2(text: string, values: readonly unknown[]): string {
    return TemplateReader.formate2(text, values);
  }

  static formateMail(text: string, values: readonly unknown[]): string {
    return TemplateReader.formate2(text, values);
  }

  static getLanguageById(id: TextId | string, ...values: unknown[]): string {
    return TemplateReader.getLanguageById2(id, ...values);
  }

  /**
   * Fills the values of a skill into its text: {p1} becomes the first value as a whole number ("2500"), {s1} the same
   * value as a percentage ("25%"). With `mode` 0, a value can also be a word, which replaces {p1}.
   */
  static formateSkill(text: string, values: readonly (number | string)[], mode = 0, _flag = 0): string {
    const allowsWords = mode === 0;
    let result = text ?? '';
    (values ?? []).forEach((value, i) => {
      const [numberPlace, percentagePlace] = [`{p${i + 1}}`, `{s${i + 1}}`];
      const isWord = allowsWords && typeof value === 'string';
      if (isWord) result = result.replaceAll(numberPlace, () => colored(value));
      else result = withAmount(result, numberPlace, percentagePlace, Math.abs(Number(value)) || 0);
    });
    // A value of 0 disappears together with the plus sign beside it.
    return withoutZeros(result);
  }

  /**
   * Replaces the placeholders {d1} and {c1} … in a skill's text with the values of the skill's condition.
   * `formateSkill` leaves these placeholders unchanged.
   */
  static formateSkill2(text: string, values: readonly (number | string)[], flag = 0): string {
    return ComFunConfig.formateSkill3(text, values, 0, flag);
  }

  /**
   * Fills the values of a skill's condition into its text: {d1} becomes the first value as a whole number ("2500"), {c1}
   * the same value as a percentage ("25%"). With `clean` 1, a value of 0 is left out: "(+{d1})" disappears.
   */
  static formateSkill3(text: string, values: readonly (number | string)[], _mode = 0, clean = 0): string {
    const leavesOutZeros = clean === 1;
    let result = text ?? '';
    (values ?? []).forEach((value, i) => {
      const amount = Math.abs(Number(value)) || 0;
      const isLeftOut = leavesOutZeros && !amount;
      result = result
        .replaceAll(`{d${i + 1}}`, isLeftOut ? ' ' : wholeNumber(amount))
        .replaceAll(`{c${i + 1}}`, isLeftOut ? ' ' : percentage(amount));
    });
    // "(+{d1})" has become "(+ )".
    return leavesOutZeros ? result.replaceAll('(+ )', '') : result;
  }

  // Reading attributes from texts "key_share_flat_kind,…", in which the share is in ten-thousandths

  static StringToAttributes(text: string): Attributes;
  static StringToAttributes(text: string | null | undefined): Attributes | undefined;
  static StringToAttributes(text: string | null | undefined): Attributes | undefined {
    return text === null || text === undefined ? undefined : parseAttributes(text);
  }

  static StringToStr(text: string): string {
    return Object.entries(parseAttributes(text ?? ''))
      .map(([key, entry]) => `${propName(key, entry.type)} ${attributeValue(entry)}`)
      .join(' ');
  }

  /** Returns a list in which the name of each attribute is followed by its value. */
  static StringToPropStr(text: string): string[] {
    return Object.entries(parseAttributes(text ?? '')).flatMap(([key, entry]) => [
      propName(key, entry.type),
      attributeValue(entry),
    ]);
  }

  /** Returns [share in ten-thousandths, flat value] for each attribute key. */
  static StringToObj(text: string): Record<string, [number, number]> {
    const found: Record<string, [number, number]> = {};
    for (const item of (text ?? '').split(',')) {
      const [key, share, flat] = item.split('_');
      if (key) found[key] = [Number(share) || 0, Number(flat) || 0];
    }
    return found;
  }

  /** Returns the attributes that apply to a hero or troop type with this job (such as cavalry), country and sex. */
  static filtrateProp<T extends { type?: string | number }>(
    records: readonly T[],
    job: number,
    country: number,
    sex: number,
  ): T[] {
    return records.filter(({ type }) => attributeHelps(type, { job, country, sex }));
  }

  // Splitting lists that tables hold as texts

  static StringToArray(text: string | null | undefined): string[] {
    return (text ?? '').replace('{', '').replace('}', '').split(',');
  }

  /** Splits "3:1001:5" into its fields, and "3:1001:5,3:1002:1" into one list of fields for each item. */
  static StringToArray2(text: string): string[];
  static StringToArray2<T>(text: string): T;
  static StringToArray2(text: string): string[] | string[][] {
    if (!text) return [];
    const fieldsOf = (item: string) => {
      // Some texts separate the fields with "_".
      if (text.includes(':')) return item.split(':');
      return text.includes('_') ? item.split('_') : [item];
    };
    return text.includes(',') ? ComFunConfig.StringToArray(text).map(fieldsOf) : fieldsOf(text);
  }

  /** Like `StringToArray2`, but always returns one list of fields for each item, even for a single item. */
  static StringToArray3(text: string): string[][] {
    return text ? text.split(',').map((item) => item.split(':')) : [];
  }

  /** Reads "1:a,2:b" into an object. */
  static strTalentToObject(text: string): Record<string, string> {
    const found: Record<string, string> = Object.create(null);
    for (const item of (text ?? '').split(',')) {
      const [key, value = ''] = item.split(':');
      if (key) found[key] = value;
    }
    return found;
  }

  /** Reads the parameters of a link to a panel, "name:value,…". The sign "^" in a value means ":". */
  static PanelparamToObject(text: string): Record<string, string> {
    const found: Record<string, string> = Object.create(null);
    for (const item of (text ?? '').split(',')) {
      const colon = item.indexOf(':');
      if (colon > 0) found[item.slice(0, colon)] = item.slice(colon + 1).replaceAll('^', ':');
    }
    return found;
  }

  /** Merges rewards "type:id:count" of the same type and id by adding up their counts. */
  static combineAry(rewards: readonly string[]): string[] {
    const sums = new Map<string, string[]>();
    for (const reward of rewards) {
      const fields = reward.split(':');
      const [type, id, count] = fields;
      const sum = sums.get(`${type}:${id}`);
      if (sum) sum[2] = String(Number(sum[2]) + Number(count));
      else sums.set(`${type}:${id}`, fields);
    }
    return [...sums.values()].map((fields) => fields.join(':'));
  }

  // Shortening numbers, reading single digits, and choosing at random

  static frameValue(value: number, nearest = false): string {
    return shortNumber(value, nearest);
  }

  static frameValue_Editions(value: number): string {
    return shortNumberInLanguage(value);
  }

  /** Shortens power, damage and other large amounts, after rounding them to whole numbers. */
  static frameValue2(value: number): string {
    return shortNumber(Math.round(value));
  }

  static frameValueKM(distance: number): string {
    const metres = Math.round(distance);
    return metres < 1000 ? `${metres}m` : `${Math.round(metres / 100) / 10}km`;
  }

  static getNumByPos(value: number, position: number): number {
    return Number(String(value)[position - 1] ?? 0);
  }

  static randRange(min: number, max: number): number {
    return min + Math.floor(Math.random() * (max - min + 1));
  }

  static randArrayValue<T>(list: readonly T[], count = 1): T[] {
    const rest = [...list];
    const picked: T[] = [];
    while (picked.length < count && rest.length)
      picked.push(...rest.splice(ComFunConfig.randRange(0, rest.length - 1), 1));
    return picked;
  }

  // Texts for durations

  /** Writes a countdown: days and hours from one day on, otherwise a clock such as 03:15:20. */
  static frameTime(seconds: number): string {
    return seconds >= DAY ? ComFunConfig.getTimesText(seconds) : TimeUtil.numberToTime(seconds);
  }

  static frameTimeFM(seconds: number): string {
    return seconds >= DAY ? ComFunConfig.getTimesText(seconds) : TimeUtil.numberToTime1(seconds);
  }

  static frameTimeC(seconds: number): string {
    return seconds >= 60 ? TimeUtil.numberToTime1(seconds) : String(Math.max(0, Math.ceil(seconds)));
  }

  /** How long ago something was: "3 d ago". */
  static frameTimeOffline(seconds: number): string {
    if (seconds >= DAY) return ComFunConfig.getLanguageById(DAYS_AGO_TEXT, Math.floor(seconds / DAY));
    if (seconds >= 3600) return ComFunConfig.getLanguageById(HOURS_AGO_TEXT, Math.floor(seconds / 3600));
    return ComFunConfig.getLanguageById(MINUTES_AGO_TEXT, Math.ceil(seconds / 60));
  }

  /** Writes a duration in its two largest units: "2 d 5 h". */
  static getTimesText(seconds: number): string {
    const wholeSeconds = Math.max(0, Math.floor(seconds));
    const days = Math.floor(wholeSeconds / DAY);
    const hours = Math.floor((wholeSeconds % DAY) / 3600);
    const minutes = Math.floor((wholeSeconds % 3600) / 60);
    if (days) return TemplateReader.getLanguageById2(DAYS_HOURS_TEXT, days, hours);
    if (hours) return TemplateReader.getLanguageById2(HOURS_MINUTES_TEXT, hours, minutes);
    return TemplateReader.getLanguageById2(MINUTES_SECONDS_TEXT, minutes, wholeSeconds % 60);
  }

  // Texts "current/needed", coloured by whether the current amount is enough

  static frameColor(text: string | number, color: string): string {
    return `[color=${color}]${text}[/color]`;
  }

  /** The current amount is green if it is enough, and red if not. */
  static frameColorCurrAndNeed(current: number, need: number, _style = 0): string {
    return compareAmounts(current, need, GameDataConfig.RGB_C_ZiSeManZuLvColor, GameDataConfig.RGB_C_JINGSHIHONGColor);
  }

  /** The current amount is red if it is not enough, and has no colour otherwise. */
  static frameColorCurrAndNeed2(current: number, need: number): string {
    return compareAmounts(current, need, null, GameDataConfig.RGB_C_JINGSHIHONGColor);
  }

  /** The current amount is green if it is enough, and has no colour otherwise. */
  static frameColorCurrAndNeed3(current: number, need: number): string {
    return compareAmounts(current, need, GameDataConfig.RGB_C_ZiSeManZuLvColor, null);
  }

  static frameColorCurrAndNeed4(current: number, need: number): string {
    return compareAmounts(current, need, GameDataConfig.RGB_C_ZiSeManZuLvColor, GameDataConfig.RGB_C_Yellow);
  }

  static frameColorCurrAndMax(current: number, max: number): string {
    return ComFunConfig.frameColorCurrAndNeed(current, max);
  }

  /** Like `frameColorCurrAndNeed`, with shortened numbers. */
  static frameAbridgeColorCurrAndNeed(current: number, need: number): string {
    return compareAmounts(
      current,
      need,
      GameDataConfig.RGB_C_ZiSeManZuLvColor,
      GameDataConfig.RGB_C_JINGSHIHONGColor,
      true,
    );
  }

  static frameAbridgeColorCurrAndNeed3(current: number, need: number): string {
    return compareAmounts(current, need, GameDataConfig.RGB_C_ZiSeManZuLvColor, null, true);
  }

  static frameAbridgeCurrAndNeed4(current: number, need: number): string {
    return compareAmounts(current, need, GameDataConfig.RGB_C_ZiSeManZuLvColor, GameDataConfig.RGB_C_Yellow, true);
  }

  /** Writes "remaining/total". The remaining amount is green, or red if it is 0. */
  static frameAbridgeColorCurrNoZero(left: number, total: number): string {
    const color = left > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    return `${ComFunConfig.frameColor(shortNumber(left), color)}/${shortNumber(total)}`;
  }

  static frameColorCurrItem(itemId: number, need: number): string {
    return ComFunConfig.frameAbridgeColorCurrAndNeed(ComFunConfig.getOwned(itemId), need);
  }

  /** Like `frameColorCurrItem`, but takes the item and the needed count from a cost "type:id:count". */
  static frameColorCurrItem2(cost: string): string {
    const [, id, count] = cost.split(':');
    return ComFunConfig.frameColorCurrItem(Number(id), Number(count));
  }

  static frameColorCurrSilver(need: number): string {
    return ComFunConfig.frameColorCurrItem(GameDataConfig.RESOURCE_ID_SILVER, need);
  }

  /** How much of a resource or an item the player has. */
  static getOwned(itemId: number): number {
    return ManageBasis.CharData?.getResValue(itemId) ?? 0;
  }

  static getColorOfQuality(quality: number | string): string {
    return ResConfig.getTxtQulityColor(quality);
  }

  static zZTranslate(potential: number | string): string {
    return GRADES[Number(potential) - GameDataConfig.AANDH_DEFUALT] ?? '';
  }

  static getzZICON(loader: UiLoader | null | undefined, potential: number | string): void {
    if (loader) loader.url = Number(potential) ? `ui://Common/lv${potential}` : '';
  }

  /** A hero's training rank: the number after the plus sign behind his name, and its colour. */
  static getHeroGrade(rank: number, _heroId = 0): { Add: number; color: string; Name?: string } {
    const add = Math.max(0, rank - 1 || 0);
    return {
      Add: add,
      color: SysGameConfig.HERO_RANK_COLOR[Math.min(add + 1, SysGameConfig.HERO_RANK_COLOR.length - 1)],
    };
  }

  /** A name with its training rank: "Leandros+2". */
  static withRank(name: unknown, rank = 1): string {
    const { Add } = ComFunConfig.getHeroGrade(rank);
    return Add ? `${String(name ?? '')}+${Add}` : String(name ?? '');
  }

  // Names of players, legions and gems

  static getFormatName(tag: string | null | undefined, name: string): string {
    return tag ? `[${tag}]${name}` : (name ?? '');
  }

  static getCrossName(tag: string): string {
    return ComFunConfig.getFormatName(tag, ManageBasis.CharData?.charName ?? '');
  }

  /** A legion's name without the tag of its server in front. */
  static getLegionName(name: string): string {
    return (name ?? '').replace(/^\[[^\]]*\]/, '');
  }

  /** The name of a kind of gem. In the table, the name of each gem ends with its level, which is removed here. */
  static getStoneName(kind: number | string): string {
    const stone = TemplateReader.getTemplateArray(TemplateReader.ITEM, {
      type: GameDataConfig.ITEM_TYPE_GEM,
      funid: kind,
    })[0];
    return (stone?.name ?? '').replace(/\s*(Lv\.?\s*)?\d+$/i, '');
  }

  /** The width of a text: 1 for each narrow character, 2 for each wide one such as a Chinese character. */
  static getStrLen(text: string): number {
    let length = 0;
    for (const character of text ?? '') length += character.codePointAt(0)! > 255 ? 2 : 1;
    return length;
  }

  static getIconUrl(itemId: number | string): string {
    return ResConfig.getUItemIconUrl(itemId);
  }

  // Copying objects, values stored on the device, and texts from table rows

  static CopyObject<T>(value: T): T {
    return structuredClone(value);
  }

  static getArraylength(map: object | null | undefined): number {
    return TemplateReader.getArraylength(map);
  }

  /** Reads a value that is stored on this device for the player. False if there is none. */
  static LoadLocalUserData(key: string): any {
    return GameLocalStorage.getJSON(key) ?? false;
  }

  static SaveLocalUserData(key: string, value: unknown): void {
    GameLocalStorage.setJSON(key, value);
  }

  /** A mission's title. If `row` has `proc` and `totalproc`, the progress follows, such as "(3/10)". */
  static formateTitleByMissionType(row: MissionTitle & { proc?: number; totalproc?: number }): string {
    const title = missionTitle(row);
    const { proc: progress, totalproc: total } = row;
    if (progress === undefined || total === undefined) return title;
    const isDuration = DURATION_MISSIONS.includes(Number(row.missiontype));
    const [shownProgress, shownTotal] = isDuration ? [toMinutes(progress), toMinutes(total)] : [progress, total];
    return `${title}(${ComFunConfig.frameColorCurrAndNeed2(shownProgress, shownTotal)})`;
  }

  /**
   * The additional skills of a god beast, each with the number of stars that unlocks it. Both columns of the table have
   * the form "star:addtype:skill,…". If an entry of `extraskill` has no skill, the entry at the same place of
   * `extraskills` is used.
   */
  static getHorseExtraskill(id: number | string): HorseSkill[] | undefined {
    const row = TemplateReader.getTemplateById(TemplateReader.HORSE, id);
    if (!row) {
      report('神兽id错误');
      return undefined;
    }
    const read = (text: unknown) => splitPlaces(text).map((item) => item.split(':').map(Number));
    const preferred = read(row.extraskill);
    const substitutes = read(row.extraskills);
    const hasSkill = ([, , skill]: number[] = []) => skill > 0;
    const entryAt = (i: number) => (hasSkill(preferred[i]) ? preferred[i] : substitutes[i]);
    const places = Math.max(preferred.length, substitutes.length);
    const entries = Array.from({ length: places }, (_, i) => entryAt(i)).filter(hasSkill);
    return entries.map(([star, addtype, skId]) => ({ star, type: 0, skId, addtype }));
  }

  /** Returns the last additional skill that a god beast with `star` stars has unlocked. */
  static getSkillByStar(star: number, skills: readonly HorseSkill[] | undefined): HorseSkill | undefined {
    return (skills ?? [])
      .filter((skill) => skill.star <= star)
      .sort((a, b) => a.star - b.star)
      .at(-1);
  }

  /** Ids of the effects that follow a moving hero with this appearance. */
  static getTailingByHeroId(heroId: number | string): string[] {
    return splitList(TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, heroId)?.tailing);
  }

  // Filling components that many panels share

  /**
   * Shows a troop type in `component`: its picture, name, level, quality and stars. Children that the component lacks
   * are skipped.
   */
  static soldierFrame(troop: { armyId: number | string; lv: number; star: number }, component: UiComponent): void {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, troop.armyId);
    if (!row) return;
    const set = (name: string, field: 'icon' | 'text', value: string) => {
      const child = component.findChild(name);
      if (child) child[field] = value;
    };
    const quality = row.quality;
    set('lod_bg', 'icon', `ui://Common/iconbg${quality + 1}`);
    set('quality', 'icon', `ui://Common/lv${quality}`);
    set('loader_content', 'icon', ResConfig.getArmyHeadUrl(troop.armyId));
    set('text_zi_zhi', 'text', TemplateReader.getLanguageById(APTITUDE_TEXT) + ComFunConfig.zZTranslate(row.potential));
    set('text_num', 'text', String(troop.lv));
    set('text_name', 'text', ComFunConfig.withRank(row.name, quality));
    component.findChild('star')?.setPage('c_star', troop.star);
  }

  /**
   * Shows a hero's animated figure at the bottom of `holder`, and `placeholder` while it is loading. Without `play`, the
   * hero stands still; in a `selection` list, some heroes then move calmly.
   */
  static createHeroSpineAni(
    holder: UiObject,
    placeholder: UiObject | null,
    heroId: number | string,
    play = true,
    selection = false,
    stance?: Stance,
  ): void {
    showHeroPortrait(holder, placeholder, heroId, { play, selection, stance });
  }

  static btnShowBubble(options: BubbleOptions): UiComponent | null {
    return showBubble(options);
  }

  /**
   * Shows the badges of a player's VIP membership on the publishing platform. `key` is 1000 × kind + level of the
   * membership, and empty or 0 without one. With `self`, `component` shows the player himself: if he is no member, he
   * sees an offer to become one.
   */
  static updateBlueVipObj(component: UiComponent, key: string | number | null | undefined, self = false): void {
    const membership = component.getController('c_KX');
    if (!membership) return;
    const isMember = !!Number(key);
    if (!isMember) {
      const canBecomeMember = self && !!hostPage.loginParams?.vip_info;
      membership.selectedIndex = canBecomeMember ? MembershipPage.OFFER : MembershipPage.NONE;
      return;
    }
    membership.selectedIndex = ComFunConfig.getBlueVipStateByKey(key!, self);
    ComFunConfig.drawMembershipBadges(component, key!);
  }

  private static drawMembershipBadges(component: UiComponent, key: string | number): void {
    const levelBadge = component.findChild('lod_blue');
    const yearBadge = component.findChild('lod_blueyear');
    if (levelBadge) levelBadge.url = ComFunConfig.getBlueVipIconByKey(key);
    if (yearBadge) yearBadge.url = ComFunConfig.getBlueYearVipIconByKey(key);
  }

  /**
   * Returns the page of the controller `c_KX` for a membership. `key` is 1000 × kind + level. Some kinds do not count:
   * then the player himself (`self`) sees an offer.
   */
  static getBlueVipStateByKey(key: string | number, self = false): number {
    const kind = Math.floor(Number(key) / 1000);
    if (kind >= FIRST_YEARLY_MEMBERSHIP) return MembershipPage.YEARLY_MEMBER;
    if (kind >= FIRST_MEMBERSHIP) return MembershipPage.MEMBER;
    return self ? MembershipPage.OFFER : MembershipPage.NONE;
  }

  static getBlueVipIconByKey(key: string | number): string {
    return ResConfig.getBlueVipIcon(Number(key) % 1000, Math.floor(Number(key) / 1000) % 2 === 0);
  }

  static getBlueYearVipIconByKey(key: string | number): string {
    return ResConfig.getBlueVipYearIcon(Math.floor(Number(key) / 1000) % 2 === 0);
  }

  /** Repeats the animation of an arrow without end, so that the player notices the control at which it points. */
  static setWavePlay(arrow: UiComponent | null | undefined): void {
    arrow?.getTransitionAt(0)?.repeat();
  }

  // Geometry

  static readonly distance = distance;
  static readonly getPointLength = getPointLength;
  static readonly triarea2 = triarea2;
  static readonly IsTwoLineIntersect = IsTwoLineIntersect;
  static readonly isLineIntersectRectangle = isLineIntersectRectangle;
}

function colored(value: string | number): string {
  return `[color=${SKILL_COLOR}]${value}[/color]`;
}

/** Writes a skill's value into its text, as a whole number or as a percentage. */
function withAmount(text: string, numberPlace: string, percentagePlace: string, amount: number): string {
  if (!amount) return text.replaceAll(numberPlace, ZERO_MARK).replaceAll(percentagePlace, ZERO_MARK);
  return text.replaceAll(numberPlace, wholeNumber(amount)).replaceAll(percentagePlace, percentage(amount));
}

/** Removes each `ZERO_MARK` from a text, together with a plus sign beside it. */
function withoutZeros(text: string): string {
  let result = text;
  for (const zero of [`${ZERO_MARK}+`, `+${ZERO_MARK}`, `${ZERO_MARK} +`, `+ ${ZERO_MARK}`, ZERO_MARK])
    result = result.replaceAll(zero, '');
  return result;
}

/** A skill's value for its text, such as 13 for 12.5. */
function wholeNumber(amount: number): string {
  return colored(Math.ceil(twoDecimals(amount)));
}

/** A skill's value in ten-thousandths for its text, such as "25%" for 2500. */
function percentage(amount: number): string {
  return colored(`${twoDecimals(amount / 100)}%`);
}

function twoDecimals(value: number): number {
  return Math.round(value * 100) / 100;
}

/**
 * Writes "current/need". The current amount has the colour `enough` or `lack`; null means no colour. `short`: shortens
 * both numbers.
 */
function compareAmounts(
  current: number,
  need: number,
  enough: string | null,
  lack: string | null,
  short = false,
): string {
  const show = (value: number) => (short ? shortNumber(value) : String(value));
  const color = current >= need ? enough : lack;
  return `${color ? ComFunConfig.frameColor(show(current), color) : show(current)}/${show(need)}`;
}

const toMinutes = (seconds: number): number => Math.ceil(seconds / 60);

/** A mission's title without its progress. Players who pay with colour gold see amounts in colour gold. */
function missionTitle({ missiontype, lan, lanczbuy: colorGoldText, target }: MissionTitle): string {
  const type = Number(missiontype);
  if (type === PAYMENT_MISSION && colorGoldText && ManageBasis.CharData?.isColorGoldSwitch())
    return ComFunConfig.getLanguageById(
      colorGoldText,
      ManageBasis.CharData.getRMBExchangeColorGold(Number(target ?? '')),
    );
  return ComFunConfig.getLanguageById(lan, ...missionTitleValues(type, String(target ?? '')));
}

/**
 * The values for the placeholders in a mission's title, in their order. `target` is what the player must reach: one
 * value, or several such as "building,level".
 */
function missionTitleValues(type: number, target: string): unknown[] {
  const fields = target.split(',');
  if (CITY_MISSIONS.includes(type)) return [cityName(target)];
  if (DURATION_MISSIONS.includes(type)) return [toMinutes(Number(fields[0]))];
  if (type === STAGE_MISSION) {
    const [city, stage] = fields;
    return [city, Number(stage) - 1];
  }
  if (HERO_GRADE_MISSIONS.includes(type)) {
    const [heroes, grade] = fields;
    return [heroes, ComFunConfig.zZTranslate(grade)];
  }
  const [id, levelOrCount] = fields;
  if (type === BUILDING_MISSION) return [buildingName(id), levelOrCount];
  if (type === FIELD_ELEMENT_MISSION) return [levelOrCount, elementName(id)];
  if (type === ITEM_MISSION) return [levelOrCount, itemName(id)];
  return fields;
}

/**
 * Returns the name of an object on the field map, with its level. An id without a row stands for all levels of one kind
 * of object: the next id is that of level 1, whose name is returned without the level.
 */
function elementName(id: string): string {
  const row = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, id);
  if (!row) return TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, Number(id) + 1)?.name ?? '';
  return row.lv ? `${row.name}${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${row.lv}` : row.name;
}
