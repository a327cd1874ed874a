import { setMarchRules } from './marchRules';
import { TREASURE } from './land';
import { cellCentre } from '../../src/fieldmap/grid';
import { Setting } from '../../src/core/settings';
import { FightKind, Errand, MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { endAutoMarch } from '../cities/autoRuns';
import type { GameServer } from '../core/GameServer';
import { hasResearched } from '../home/city';
import { arriveHome, groupsOf } from '../troops/groups';
import { changePlayer } from '../core/reach';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { canPay, give, rewardsInWords, pay } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { healthOf, type March, Next } from './March';
import { groupOwner } from './marches';
import { removeMarch, saveMarch } from './marchUpdates';
import { isReservedForOthers } from './quarries';
import { siteKindOf, siteRow, siteAt } from './sites';
import { teamsAllowed } from './marchTeams';
import { occupy, plotFlags } from './plots';
import { translate } from '../core/translation';
import { turnBack, giveUpMarch } from './marchWays';
import { showFight } from './marchFights';
import { meetOthers } from './encounters';
import { gather, search } from './siteWork';
import { strikeAtLegend, hunt } from './monsterFights';

// What marches do on the treasure map: they gather at sites, search ruins, hunt monsters, take plots, or stay on a
// cell.

setMarchRules(TREASURE, { arrive: arriveOnLand, comeHome: endMarch, finish: turnBack });

/**
 * A march has reached its target on the treasure map: it fights the march that holds the cell, or does its errand there.
 */
function arriveOnLand(server: GameServer, march: March, now: number): void {
  const site = siteAt(server, march.target);
  // Several marches may strike at a legendary hero at once: they do not fight each other.
  if (!site?.legend && meetOthers(server, march, now)) return;

  if (march.errand === Errand.OCCUPY) {
    takePlot(server, march, now);
    return;
  }
  if (!site) {
    const isTargetGone = march.goal && march.errand !== Errand.AMBUSH;
    if (isTargetGone) giveUpMarch(server, march, now);
    else stayOnCell(server, march, now);
    return;
  }

  // A player without the research for a site may attack teams there, but not use the site.
  const owner = groupOwner(server, march);
  const isLocked = !!owner && !hasResearched(owner, siteRow(site).tid);
  const kind = siteKindOf(site);
  if (isLocked || isReservedForOthers(march.leader.uid, site, now)) giveUpMarch(server, march, now);
  else if (kind === ElementType.RESOURCE) gather(server, march, site, now);
  else if (site.legend) strikeAtLegend(server, march, now);
  else if (kind === ElementType.MONSTER) hunt(server, march, site, now);
  else search(server, march, site, now);
}

/** Seconds that a computer player's team stays on a cell or in ambush. */
const SECONDS_OF_STAY = 2400;

/** A march stays on an empty cell, openly or in ambush. */
function stayOnCell(server: GameServer, march: March, now: number): void {
  const { x, y } = march.target;
  const status = march.errand === Errand.AMBUSH ? MarchStatus.AMBUSHES : MarchStatus.STATIONED;
  // Players recall their teams themselves. Teams of computer players leave after `SECONDS_OF_STAY`.
  const until = march.group ? 0 : now + SECONDS_OF_STAY;
  saveMarch(server, march, { status, at: cellCentre(x, y), way: [], since: now, until, fight: null });
}

/** Takes the plot (a map cell that a server can own) at the target. The player pays flags only if he gets the plot. */
function takePlot(server: GameServer, march: March, now: number): void {
  const owner = groupOwner(server, march);
  const hasFlags = !owner || canPay(owner, plotFlags());
  const won = hasFlags && occupy(server, march);
  if (won && owner) changePlayer(server, owner, (context) => pay(context, plotFlags()));
  const kind = hasFlags ? FightKind.PLOT : FightKind.NO_FLAG;
  showFight(server, march, now, { kind, won, against: '' }, Next.GO_HOME);
}

// Return home

/** Mail template that lists what a march has brought home. */
const RETURN_MAIL = 1003;

/** Removes a march from the map and gives its goods to its owner. */
export function endMarch(server: GameServer, march: March): void {
  removeMarch(server, march);
  const owner = groupOwner(server, march);
  if (!owner) return;
  const { goods } = march;
  const group = groupsOf(owner).all[march.group];

  // What an automatic march has brought is kept until the player claims it. For other marches, this returns false.
  const areGoodsKept =
    group &&
    endAutoMarch(server, owner, group, {
      goods,
      isBeaten: !healthOf(march),
      storeSize: numberSetting(Setting.MOST_FIELD_REWARDS) * teamsAllowed(owner),
    });
  if (goods && !areGoodsKept) {
    changePlayer(server, owner, (context) => give(context, goods));
    sendMail(server, owner, {
      kind: MailKind.REPORT,
      template: RETURN_MAIL,
      title: '',
      text: rewardsInWords(goods, ' · '),
      sender: translate('Your men'),
    });
  }
  if (group) arriveHome(server, owner, group);
}
