import { useTranslate } from '#renderer/foundation/translation.tsx';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import type { TextIn } from '#shared/translationTable.ts';

/** What "[#name#]" in a text is for. */
export const FillInHelp = () => {
  const t = useTranslate();
  const text = (
    name: TextIn<'manageResources'> extends infer Key
      ? Key extends `placeholders${infer Rest}`
        ? Rest
        : never
      : never,
  ) => t(`manageResources.placeholders${name}`);
  return (
    <InfoPopup>
      <p>
        {text('InfoIntro')} <code>[#name#]</code> {text('Or')} <code>[#department#]</code>. {text('InfoWhen')}
      </p>
      <p>
        {text('ExampleIntro')} <code>{text('ExampleTemplate')}</code> {text('ExampleSet')}{' '}
        <strong>{text('ExampleResult')}</strong>.
      </p>
    </InfoPopup>
  );
};
