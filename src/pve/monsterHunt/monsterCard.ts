import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showEnemy } from '../figures';
import { WAITING, HUNTED, SUMMONED } from './hunterRules';
import { InstanceGWLRLogic, type Monster } from './InstanceGWLRLogic';

const REWARD_RATE_TEXT = 105524;
const RESERVED_TEXT = 907030;
const OPEN_TO_ALL_TEXT = 907031;
const HUNTED_ALPHA = 0.45;

/** Display state (controller page) of a monster's card, by the monster's status. */
const CARD_PAGES: Record<number, number> = { [WAITING]: 0, [HUNTED]: 1, [SUMMONED]: 3 };

export type MonsterCard = UiOf<'FuBen/hunt_card'>;

/**
 * Draws a monster of the monster hunt: its figure, its power compared with the player's, its health and its rewards.
 * `slot` is its index.
 */
export function ShowMonster(slot: number, card: MonsterCard): void {
  const { monsterHunter, level: hunterLevel } = InstanceGWLRLogic.inst;
  const monster = monsterHunter[slot];
  card.name = `monster_${slot}`;
  card.visible = !!monster;
  if (!monster) return;
  const isHunted = monster.status === HUNTED;
  card.setPage('c_status', CARD_PAGES[monster.status] ?? 0);
  card.setPage('c_quality', monster.monsterPotential - 1);
  const body = card.getChild('com_hero').getChild('lod_hero');
  showEnemy(body, monster.leader, !isHunted);
  body.alpha = isHunted ? HUNTED_ALPHA : 1;
  card.getChild('text_monstername').text = monster.name;
  card.getChild('text_limit').text = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, hunterLevel)?.bantxt ?? '';
  // The server sends the health in hundredths of a per cent.
  card.getChild('bar_hp').max = 100;
  card.getChild('bar_hp').value = Number(monster.wildMonsterHPRate) / 100;
  showPower(card, num(monster.power));
  showMonsterRewards(card, monster);
}

function showPower(card: MonsterCard, power: number): void {
  const isStronger = power > CharData.getTotalPower();
  const label = card.getChild('text_needPower');
  label.text = TemplateReader.getLanguageById2(Text.POWER_OF_ENEMY, ComFunConfig.frameValue2(power));
  label.color = isStronger ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_Yellow;
}

/** Shows the rewards for a monster, and how much its quality raises them. */
function showMonsterRewards(card: MonsterCard, { monsterPotential: quality, dropItem }: Monster): void {
  const rewards = splitList(dropItem);
  // The setting is "quality:per 10000,…".
  const ratesByQuality = splitList(TemplateReader.getGameConfig(Setting.HUNT_RATES));
  const rate = Number(ratesByQuality[quality - 1]?.split(':')[1]) / 10000;
  card.getChild('text_num').text = TemplateReader.getLanguageById2(REWARD_RATE_TEXT, rate.toFixed(1));
  const list = card.getChild('lst_reward');
  list.itemRenderer = (i: number, cell: UiOf<'FuBen/hunt_card.lst_reward_item'>) =>
    void ComSlot.setComSlot(cell.getChild('com_slot'), rewards[i]).setOnClickWithRow();
  list.numItems = rewards.length;
}

/** At first, only the player and his legion may hunt a summoned monster. Shows how long, or that all may hunt it. */
export function showReservedTime(card: MonsterCard, { summonMonsterTime: summonedAt }: Monster): void {
  const secondsLeft = summonedAt + numberSetting(Setting.HUNT_RESERVED) - CharData.time;
  card.getChild('text_time').text =
    secondsLeft > 0
      ? TemplateReader.getLanguageById2(RESERVED_TEXT, ComFunConfig.frameTime(secondsLeft))
      : TemplateReader.getLanguageById(OPEN_TO_ALL_TEXT);
}
