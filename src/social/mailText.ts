import { ComFunConfig } from '../core/ComFunConfig';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import type { MailInfo } from './MailInfo';

/**
 * Template id of mails with a prize for the rank of the player's server. The arguments of their title are server names.
 */
const SERVER_PRIZE_MAIL = 1120;

/**
 * Title of a mail. Mails of players have their own title. Mails of the game have a template, and `strMailTitle` holds
 * the values for it, such as "3,Highmoor".
 */
export function mailTitle(mail: MailInfo): string {
  const { template, nMailTemID, strMailTitle } = mail;
  if (!template) return strMailTitle;
  const values = strMailTitle.split(',');
  const namesServers = nMailTemID === SERVER_PRIZE_MAIL;
  return ComFunConfig.formateMail(
    template.title,
    namesServers ? values.map((name) => CrossServerLogic.inst.asPlayersKnow(name)) : values,
  );
}

export function mailText(mail: MailInfo): string {
  const { template } = mail;
  const text = template
    ? ComFunConfig.formateMail(template.content, mail.strMailContent.split(','))
    : mail.strMailContent;
  return text.replaceAll('\\n', '\n');
}
