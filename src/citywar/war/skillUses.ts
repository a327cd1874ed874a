import { GameLocalStorage } from '../../core/GameLocalStorage';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { CityData } from '../../worldmap/CityData';
import { CityState } from '../../worldmap/cityRules';
import { CityWarLogic } from '../CityWarLogic';

// Remaining uses of skills in the war that the player has opened.

const legionTech = () => CityWarLogic.cityWarData?.cityTech[LegionData.inst.legionID];

/** How often the legion can use a skill in one war. */
export const legionUses = (skill: number, level: number): number =>
  TemplateReader.getLegionLevelById(skill, level)?.onceUse ?? 0;

export const legionUsesLeft = (skill: number, level: number): number =>
  Math.max(0, legionUses(skill, level) - (legionTech()?.pubUseInfo[skill] ?? 0));

/**
 * Remaining uses of one of the player's own skills, 0 or 1. `selfUseInfo` holds the ids of used skills, separated by
 * any non-digits.
 */
export const ownUsesLeft = (buff: number): number => {
  const isOwn = TemplateReader.getTemplateById(TemplateReader.CBUFF, buff)?.FactionSkill === 1;
  const used = legionTech()?.selfUseInfo[String(CharData.playerUid)]?.split(/\D+/).includes(String(buff));
  return isOwn && !used ? 1 : 0;
};

export const isFoughtFor = (): boolean =>
  (CityData.inst.getCityInfo(CityWarLogic.cityWarData?.cityId ?? 0)?.m_nState ?? 0) >= CityState.FOUGHT_FOR;

const KEY = SysGameConfig.GAME_STORAGE_CITY_WAR_SKILL_INFO;
const choices = () => GameLocalStorage.getJSON<Record<string, string | number>>(KEY) ?? {};

/** Whether the player has chosen to use skills in this war without a confirmation. */
export const usesAtOnce = (): boolean => Number(choices()[CityWarLogic.cityWarData?.cityId ?? 0]) === 1;

export const setUsesAtOnce = (on: boolean): void =>
  GameLocalStorage.setJSON(KEY, { ...choices(), [CityWarLogic.cityWarData?.cityId ?? 0]: on ? '1' : '0' });

export const mayUseLegionSkills = (): boolean =>
  TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, LegionData.inst.ownJob)?.FactionSkill === 1;
