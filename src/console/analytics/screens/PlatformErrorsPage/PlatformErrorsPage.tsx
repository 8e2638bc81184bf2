export default function PlatformErrorsPage() {
  return null;
}
