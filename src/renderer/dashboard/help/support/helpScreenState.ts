/** What another screen may bring along to the help screen, which then opens with a new ticket. */
export interface HelpScreenState {
  /** Somebody wants their money back. */
  refund?: boolean;
  /** The first words of the ticket, as HTML. */
  message?: string;
}
