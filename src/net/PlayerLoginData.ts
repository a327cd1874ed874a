/** Account data of a login, from the account form or from the channel. */
export class PlayerLoginData {
  channelId = 0;
  otherParam = '';
  cert = '';
  /** The account must exist already: the server must not create a new one after a typing mistake. */
  isKnown = false;

  /** `password` is the channel's token if the channel handled the login. `platform` is "0" for the account form. */
  constructor(
    public passport = '',
    public password = '',
    public platform = '0',
  ) {}
}
