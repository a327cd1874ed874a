import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { renewWhenChanged } from '../core/renewals';
import { type Legion, legionOf } from './legions';

// Messages to the members of a legion. Each feature adds its part to what a member's client shows of his legion
// (`onLegionInfo`), and can greet members with messages of its own (`onGreeting`).

/** Runs `addMessages` for each member who is online, and sends him the messages that it pushes to the context. */
export function sendToLegion(server: GameServer, legion: Legion, addMessages: (context: Context) => void): void {
  for (const connection of server.everyone) {
    if (!connection.player || !legion.members[connection.player.uid]) continue;
    const context = new Context(server, connection.player);
    addMessages(context);
    for (const { name, body } of context.pushes) connection.push(name, body);
  }
}

type Info = Init<Messages['ProtoFaction.FactionInfo']>;
type InfoPart = (context: Context, legion: Legion) => Info;
const infoParts: InfoPart[] = [];

/** Adds the fields of one feature to the info that each member receives of his legion. */
export function onLegionInfo(part: InfoPart): void {
  infoParts.push(part);
}

/** What a member's client shows of his legion. */
export function legionInfo(context: Context, legion: Legion): Info {
  return Object.assign({}, ...infoParts.map((part) => part(context, legion)));
}

const greetings: ((context: Context, legion: Legion) => void)[] = [];

/**
 * Registers a message that members need from the beginning: `greet` sends it at each login and when a player joins.
 * Members who are online receive it again when the result of `watchedValue` changes, such as the list of the legion's
 * cities.
 */
export function onGreeting(
  greet: (context: Context, legion: Legion) => void,
  watchedValue?: (context: Context, legion: Legion) => unknown,
): void {
  greetings.push(greet);
  if (!watchedValue) return;
  const greetMember = (context: Context) => {
    const legion = legionOf(context);
    if (legion) greet(context, legion);
  };
  const valueForMember = (context: Context) => {
    const legion = legionOf(context);
    return legion && watchedValue(context, legion);
  };
  renewWhenChanged(greetMember, valueForMember);
}

export function sendGreetings(context: Context): void {
  const legion = legionOf(context);
  if (legion) for (const greet of greetings) greet(context, legion);
}
