import { readProps } from '../../src/core/readProps';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { withTerritory } from '../../src/home/rules';
import { attributesOf, changeAttribute, LEVEL, PROSPERITY, TERRITORY, PROSPERITY_POINTS } from '../player/attributes';
import { onBonus } from '../player/bonuses';
import { hasBuilding } from './city';
import { settleHome, sendEffects } from './settleHome';
import { cityEffects, Effect } from './cityEffects';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { row, table } from '../core/tables';
import { onStrengths } from '../player/strengths';

// The prosperity level and the territory level of the home city, which strengthen the player's heroes

/** Condition of a territory level that asks for a prosperity level. Other conditions ask for a building. */
const PROSPERITY_CONDITION = 1;

const territoryRow = (level: number) => [...table('HOME_LV_UP').values()].find(({ lv }) => lv === level);

/** The city's prosperity level strengthens the heroes. The territory level increases this bonus. */
onBonus('heroes', (player) => {
  const attributes = attributesOf(player);
  const rate = territoryRow(attributes[TERRITORY])?.rate ?? 0;
  return readProps(row('BUILDING_BOOM', attributes[PROSPERITY])?.prop)
    .map(({ key, share, flat }) => `${key}_${share}_${withTerritory(flat, rate)}`)
    .join(',');
});
onBonus('heroes', (player) => cityEffects(player, Effect.HEROES).join(','));

onStrengths((player) => {
  const attributes = attributesOf(player);
  return {
    detailedProps: {
      4: cityEffects(player, Effect.HEROES).join(','),
      6: `${attributes[TERRITORY] ?? 0},${attributes[PROSPERITY] ?? 0}`,
    },
  };
});

/** Raises the prosperity level when the city has enough prosperity points. */
on('ProtoManor_ManorUpGradeProsperityReq', (_request, context) => {
  settleHome(context);
  const attributes = attributesOf(context.player);
  const next = row('BUILDING_BOOM', attributes[PROSPERITY] + 1);
  need(next && attributes[PROSPERITY_POINTS] >= next.needboom);
  const highestLevel = row('USERLV', attributes[LEVEL])?.Buildingboom ?? 0;
  need(attributes[PROSPERITY] < highestLevel, Text.LIMIT_REACHED);
  changeAttribute(context, PROSPERITY, 1);
  sendEffects(context);
  return {};
});

/** Raises the territory level. Its conditions have the form "kind:prosperity" or "kind:building:level". */
on('ProtoManor_ManorUpGradeManorLvReq', (_request, context) => {
  settleHome(context);
  const attributes = attributesOf(context.player);
  const next = territoryRow(attributes[TERRITORY] + 1);
  need(next);
  for (const [kind, what, level] of splitList(next.unlock).map((entry) => entry.split(':').map(Number)))
    need(kind === PROSPERITY_CONDITION ? attributes[PROSPERITY] >= what : hasBuilding(context.player, what, level));
  pay(context, next.things);
  changeAttribute(context, TERRITORY, 1);
  sendEffects(context);
  return {};
});
