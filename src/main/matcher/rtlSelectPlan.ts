/** How right-to-left text before the caret is selected: towards its start, which lies on the right. */
export interface RtlSelectPlan {
  combo: 'shift+right';
  repeats: number;
}

export const rtlSelectPlan = (count: number): RtlSelectPlan | null =>
  Number.isFinite(count) && count > 0 ? { combo: 'shift+right', repeats: Math.floor(count) } : null;
