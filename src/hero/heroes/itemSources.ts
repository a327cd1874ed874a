/*
 * Sends the player to the popup for obtaining an item: each helper that needs one settles an item
 * id and an amount, then goes through `getNeedItemFrom`.
 */
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Text } from '../../core/texts';
import { getNeedSoulNum } from './heroSouls';

type Id = number | string;

export function getNeedItemFrom(itemID: Id, demandNum: number): void {
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: Number(itemID), demandNum });
}

export function getMoneyFrom(silver: number): void {
  getNeedItemFrom(GameDataConfig.RESOURCE_ID_SILVER, silver);
}

/**
 * Asks for the hero's talent stones, whose id is the base plus the hero id, as in `talentSteps`.
 * Without `Number`, a string id would be appended as digits, not added.
 */
export function getSoulFrom(hero: { id: Id }, count: number): void {
  getNeedItemFrom(GameDataConfig.HERO_TALENT_STONE + Number(hero.id), count);
}

export function getHeroSoulFrom(hero: { id: Id; needSoul: Id }): void {
  getNeedItemFrom(hero.needSoul, getNeedSoulNum(hero.id));
}

/** Tells the player to raise the hero's level first: all empty training slots need a higher level. */
export function getTips(): void {
  prompt(Text.HERO_LEVEL_FIRST);
}
