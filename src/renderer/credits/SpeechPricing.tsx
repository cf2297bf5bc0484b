import { useTranslate } from '#renderer/foundation/translation.tsx';

/** What dictation costs, for the panel behind an information mark. */
export const SpeechPricing = () => {
  const t = useTranslate();
  const rate = (name: 'enhanced' | 'mini') => (
    <li>
      <strong>{t(`whisper.${name}ModelRate`)}</strong> ({t(`whisper.${name}Model`)})
    </li>
  );
  const choice = (name: 'autoDetectModel' | 'simpleLanguages' | 'otherLanguages') => (
    <li>
      <strong>{t(`whisper.${name}Label`)}</strong> {t(`whisper.${name}Desc`)}
    </li>
  );
  const list = { margin: '0.4rem 0 0.8rem', paddingLeft: '2rem' };
  return (
    <>
      <div>{t('whisper.speechCreditCostDesc')}</div>
      <div style={{ marginBottom: '0.8rem' }}>{t('whisper.higherAccuracyConsumesMore')}</div>
      <strong>{t('whisper.pricingTitle')}</strong>
      <ul style={list}>
        {rate('enhanced')}
        {rate('mini')}
      </ul>
      <strong>{t('whisper.autoSelectionTitle')}</strong>
      <ul style={list}>
        {choice('autoDetectModel')}
        {choice('simpleLanguages')}
        {choice('otherLanguages')}
      </ul>
      💡 <strong>{t('whisper.noteTitle')}</strong> {t('whisper.noteText')}
    </>
  );
};
