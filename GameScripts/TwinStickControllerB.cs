/// <summary>The same controller under a second name; scenes use either.</summary>
public class TwinStickControllerB : TwinStickControllerA {}
